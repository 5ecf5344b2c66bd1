import { Image } from 'react-native';
import { useStore } from 'react-redux';
import { folderStep } from '../navigation/backSteps';
import { ActionCreators } from '../store/ActionCreators';
import { useRead, useSend } from '../store/hooks';
import type { RootState } from '../store/RootReducer';
import { StoreSelectors } from '../store/StoreSelectors';
import { Images } from '../theme';
import { BackButton, BarButton } from './BarButton';
import { NavBar } from './NavBar';
import { SelectControls } from './SelectControls';
import { useSelectMode } from './useSelectMode';

type Props = { title?: string };

export function ExperienceFolderNavBar({ title }: Props) {
  const send = useSend();
  const mode = useSelectMode();
  const role = useRead(StoreSelectors.getUserCurrentGroupRoleInfo);
  const store = useStore<RootState>();

  const goBack = () => {
    for (const action of folderStep(store.getState())) send(action);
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
