import { Image } from 'react-native';
import { ActionCreators } from '../shell/store/ActionCreators';
import { useSend } from '../shell/store/hooks';
import { Colors, Images } from '../shell/theme';
import { BarButton, MenuButton } from '../widgets/bars/BarButton';
import { NavBar } from '../widgets/bars/NavBar';

export function PlannerNavBar({ title }: { title?: string }) {
  const send = useSend();
  return (
    <NavBar
      left={<MenuButton />}
      title={title}
      right={
        <BarButton
          label="Filter"
          testID="searchBtn"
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
