import { Image } from 'react-native';
import { ActionCreators } from '../store/ActionCreators';
import { useSend } from '../store/hooks';
import { Colors, Images } from '../theme';
import { BarButton, MenuButton } from './BarButton';
import { NavBar } from './NavBar';

export function PlannerNavBar({ title }: { title?: string }) {
  const send = useSend();
  return (
    <NavBar
      left={<MenuButton />}
      title={title}
      right={
        <BarButton
          label="searchBtn"
          onPress={() => send(ActionCreators.uiPlanSetShowFilterModal(true))}
        >
          <Image
            source={Images.icFilter}
            tintColor={Colors.nabBarButtonColor}
            style={{ width: 24, height: 24 }}
          />
        </BarButton>
      }
    />
  );
}
