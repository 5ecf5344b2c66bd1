import { Image } from 'react-native';
import { useStore } from 'react-redux';
import { folderBackActions } from '../../shell/navigation/backSteps';
import { ActionCreators } from '../../shell/store/ActionCreators';
import { useRead, useSend } from '../../shell/store/hooks';
import type { RootState } from '../../shell/store/RootReducer';
import { StoreSelectors } from '../../shell/store/StoreSelectors';
import { Images } from '../../shell/theme';
import { BackButton, BarButton } from '../../widgets/bars/BarButton';
import { NavBar } from '../../widgets/bars/NavBar';
import { SelectControls } from '../list/SelectControls';
import { useSelectMode } from '../list/useSelectMode';

type Props = { title?: string };

export function ExperienceFolderNavBar({ title }: Props) {
  const send = useSend();
  const selectMode = useSelectMode();
  const role = useRead(StoreSelectors.getUserCurrentGroupRoleInfo);
  const store = useStore<RootState>();

  const goBack = () => {
    for (const action of folderBackActions(store.getState())) send(action);
  };
  const goHome = () => {
    // Close the "Create New Folder" dialog, which may be open but hidden while offline. Otherwise, the dialog would
    // appear in the library.
    send(ActionCreators.uiLeCloseCreateFolderModal());
    send(ActionCreators.navResetToExperienceLibrary(role));
  };
  return (
    <NavBar
      color="#f4f4f4"
      left={
        <>
          <BackButton onPress={goBack} />
          <BarButton label="Home" onPress={goHome}>
            <Image source={Images.libraryResetToHome} style={{ width: 20, height: 20 }} />
          </BarButton>
        </>
      }
      title={title}
      right={<SelectControls mode={selectMode} />}
    />
  );
}
