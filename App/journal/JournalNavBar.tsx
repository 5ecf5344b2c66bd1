import { Image, StyleSheet } from 'react-native';
import { ActionCreators } from '../shell/store/ActionCreators';
import { useRead, useSend } from '../shell/store/hooks';
import { StoreSelectors } from '../shell/store/StoreSelectors';
import { Colors, Images } from '../shell/theme';
import { BarButton, MenuButton } from '../widgets/bars/BarButton';
import { NavBar } from '../widgets/bars/NavBar';
import { askToLogin } from '../widgets/layers/askToLogin';

export function JournalNavBar() {
  const send = useSend();
  const isGuest = useRead(StoreSelectors.getAuthGuestStatus);
  return (
    <NavBar
      left={<MenuButton />}
      title="Journal"
      right={
        <>
          <BarButton label="Sort" onPress={() => send(ActionCreators.uiJournalToggleSort())}>
            <Image
              source={Images.icSort}
              tintColor={Colors.nabBarButtonColor}
              style={styles.icon}
            />
          </BarButton>
          <BarButton
            label="New journal"
            onPress={() => (isGuest ? askToLogin() : send(ActionCreators.navToJournalNew()))}
          >
            <Image source={Images.icNew} tintColor={Colors.nabBarButtonColor} style={styles.icon} />
          </BarButton>
        </>
      }
    />
  );
}

const styles = StyleSheet.create({ icon: { width: 24, height: 24 } });
