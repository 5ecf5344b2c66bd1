import { StyleSheet, View } from 'react-native';
import { canHover } from '../../platform/page/gestures';
import { ActionCreators } from '../../shell/store/ActionCreators';
import { useRead, useSend } from '../../shell/store/hooks';
import { StoreSelectors } from '../../shell/store/StoreSelectors';
import { Colors } from '../../shell/theme';
import { ColumnPage } from '../../widgets/ColumnPage';
import { Icon } from '../../widgets/Icon';
import { ListRow } from '../../widgets/lists/ListRow';
import { SwipeableDeleteButton } from '../../widgets/lists/SwipeableButtons';
import { SwipeRow, useScreenReaderActions } from '../../widgets/lists/SwipeRow';
import { PageSpinner } from '../../widgets/Spinner';

export function SettingsSwitchAccountsScreen() {
  const send = useSend();
  const currentUsername = useRead(StoreSelectors.getAuthUsername);
  const accounts = useRead(StoreSelectors.getUserAllAccounts);
  const isBusy = useRead(StoreSelectors.getUserAccountsIsBusy);

  if (isBusy) return <PageSpinner />;
  const removeAccount = (username: string) =>
    send(ActionCreators.userRemoveAccountFromDevice(username));
  return (
    <ColumnPage>
      <AccountCard username={currentUsername} onRemove={() => removeAccount(currentUsername)} />
      {accounts
        .filter(({ username }) => username !== currentUsername)
        .map((account) => (
          <AccountCard
            key={account.username}
            username={account.username}
            onSwitch={() => send(ActionCreators.userSwitchAccountAttempt(account, true))}
            onRemove={() => removeAccount(account.username)}
          />
        ))}
      <ListRow
        title="Add new account"
        icon="plus"
        onPress={() => send(ActionCreators.navToSettingsSwitchAccountsLogin())}
      />
    </ColumnPage>
  );
}

type AccountCardProps = { username: string; onSwitch?: () => void; onRemove: () => void };

/** `onSwitch` is undefined for the account that is signed in. */
const AccountCard = ({ username, onSwitch, onRemove }: AccountCardProps) => (
  <SwipeRow name={username} actions={[{ Button: SwipeableDeleteButton, onPress: onRemove }]}>
    <AccountRow username={username} onSwitch={onSwitch} />
  </SwipeRow>
);

const AccountRow = ({ username, onSwitch }: Omit<AccountCardProps, 'onRemove'>) => (
  <ListRow
    {...useScreenReaderActions()}
    title={username}
    icon="user"
    aria-label={username}
    aria-current={!onSwitch}
    onPress={onSwitch ?? doNothing}
    right={
      onSwitch ? undefined : (
        <View style={styles.checkmark}>
          <Icon name="circle-check" color={Colors.skyBlue} />
        </View>
      )
    }
  />
);

/**
 * Used as `onPress` for the current account. It makes the row focusable, because screen readers offer the "Delete"
 * action only for focusable rows.
 */
const doNothing = () => undefined;

// Leaves space for the menu button of `SwipeRow`, which is always visible on devices without a mouse.
const styles = StyleSheet.create({ checkmark: { marginRight: canHover ? 0 : 36 } });
