import { View } from 'react-native';
import { ActionCreators } from '../../shell/store/ActionCreators';
import { useRead, useSend } from '../../shell/store/hooks';
import { StoreSelectors } from '../../shell/store/StoreSelectors';
import { BarButton, MenuButton } from '../../widgets/bars/BarButton';
import { NavBar } from '../../widgets/bars/NavBar';
import { Icon } from '../../widgets/Icon';

const BLUE = '#000080';

export function TimetableNavBar({ title }: { title?: string }) {
  const send = useSend();
  const appTitle = useRead(StoreSelectors.getAppNavBarTitle);
  const isCalendarShown = useRead(StoreSelectors.getUiTimeTableCalenderShow);
  return (
    <NavBar
      left={<MenuButton />}
      title={title || appTitle}
      right={
        <BarButton
          label={isCalendarShown ? 'Hide calendar' : 'Show calendar'}
          onPress={() => send(ActionCreators.uiTimeTableSetHideShow(!isCalendarShown))}
        >
          <View style={{ opacity: isCalendarShown ? 0.5 : 1 }}>
            <Icon name="calendar" color={BLUE} />
          </View>
        </BarButton>
      }
    />
  );
}
