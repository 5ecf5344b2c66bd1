import { Image } from 'react-native';
import { ActionCreators } from '../ActionCreators';
import { useRead, useSend } from '../hooks';
import { StoreSelectors } from '../StoreSelectors';
import { Images } from '../theme';
import { BackButton, BarButton } from './BarButton';
import { NavBar } from './NavBar';
import { SelectControls } from './SelectControls';
import { useSelectMode } from './useSelectMode';

type Props = { title?: string };

/** The card stays while folders are opened inside each other: back closes the innermost. */
export function ExperienceFolderNavBar({ title }: Props) {
  const send = useSend();
  const mode = useSelectMode();
  const role = useRead(StoreSelectors.getUserCurrentGroupRoleInfo);
  const folders = useRead(StoreSelectors.getLeFolderStack);
  const isNamingFolder = useRead(StoreSelectors.getUiLeCreateFolderModalVisible);

  const goBack = () => {
    send(ActionCreators.uiLeLibraryShowFilterModal(false));
    send(ActionCreators.uiLeLibraryClearFilter());
    if (isNamingFolder) {
      send(ActionCreators.uiLeCloseCreateFolderModal());
      return;
    }
    send(ActionCreators.leFolderStackPop());
    if (folders.length <= 1) send(ActionCreators.navBack());
  };
  return (
    <NavBar
      color="#f4f4f4"
      left={
        <>
          <BackButton onPress={goBack} />
          <BarButton
            label="Home"
            onPress={() => send(ActionCreators.navResetToExperienceLibrary(role))}
          >
            <Image source={Images.libraryResetToHome} style={{ width: 20, height: 20 }} />
          </BarButton>
        </>
      }
      title={title}
      right={<SelectControls mode={mode} />}
    />
  );
}
