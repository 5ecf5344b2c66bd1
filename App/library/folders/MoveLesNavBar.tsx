import { Image } from 'react-native';
import { ActionCreators } from '../../shell/store/ActionCreators';
import { useRead, useSend } from '../../shell/store/hooks';
import { StoreSelectors } from '../../shell/store/StoreSelectors';
import { Images } from '../../shell/theme';
import type { Folder } from '../../storage/records';
import { BackButton, BarButton } from '../../widgets/bars/BarButton';
import { NavBar } from '../../widgets/bars/NavBar';
import { Spinner } from '../../widgets/Spinner';

export const MoveLesNavBar = () => (
  <NavBar left={<BackButton />} title="Moving LE(s)" right={<MoveButton />} />
);

const isSelected = (folder: Folder | Record<string, never>): folder is Folder => 'Id' in folder;

function MoveButton() {
  const send = useSend();
  const folder = useRead(StoreSelectors.getUiLeSelectedFolderForMoving);
  const les = useRead(StoreSelectors.getUiLeSelectedLesForMoving);
  const isMoving = useRead(StoreSelectors.getLeFolderMovingLes);
  if (!isSelected(folder)) return null;

  const move = () => void send(ActionCreators.leMoveLesAttempt(les, folder));
  return (
    <BarButton label="Move here" disabled={isMoving} onPress={move}>
      {isMoving ? (
        <Spinner />
      ) : (
        <Image source={Images.libraryMoveFolderIconBlue} style={{ width: 23, height: 23 }} />
      )}
    </BarButton>
  );
}
