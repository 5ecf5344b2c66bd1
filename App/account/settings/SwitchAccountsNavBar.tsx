import { ActionCreators } from '../../shell/store/ActionCreators';
import { useRead, useSend } from '../../shell/store/hooks';
import { StoreSelectors } from '../../shell/store/StoreSelectors';
import { ToastHelper } from '../../shell/store/ToastHelper';
import { Colors } from '../../shell/theme';
import { BarButton, MenuButton } from '../../widgets/bars/BarButton';
import { NavBar } from '../../widgets/bars/NavBar';
import { Icon } from '../../widgets/Icon';
import { showAlert } from '../../widgets/layers/showAlert';

export function SwitchAccountsNavBar() {
  const send = useSend();
  const isOnline = useRead(StoreSelectors.getAppIsOnline);
  const accounts = useRead(StoreSelectors.getUserAllAccounts);

  async function removeAllAccounts() {
    if (!isOnline) {
      ToastHelper.showError('App is offline', 'Unable to remove accounts while offline');
      return;
    }
    const choice = await showAlert(
      'Remove all accounts',
      'Are you sure you want to remove all accounts?',
      [
        { text: 'Cancel', style: 'cancel' },
        { text: 'OK', style: 'destructive' },
      ],
    );
    if (choice !== 'OK') return;
    for (const { accessToken } of accounts) {
      send(ActionCreators.notifyTokenUnregisterUser(accessToken));
    }
    send(ActionCreators.userRemoveAllAccounts());
    send(ActionCreators.authLogout());
  }
  return (
    <NavBar
      left={<MenuButton />}
      title="Switch Account"
      right={
        <BarButton label="Remove all accounts" onPress={() => void removeAllAccounts()}>
          <Icon name="user-minus" size={25} color={Colors.textDark} />
        </BarButton>
      }
    />
  );
}
