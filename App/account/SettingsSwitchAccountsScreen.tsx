import { useEffect } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { ActionCreators } from '../shell/ActionCreators';
import { useRead, useSend } from '../shell/hooks';
import { StoreSelectors } from '../shell/StoreSelectors';
import { Colors, Look } from '../shell/theme';
import { BgTaskBanner } from '../widgets/BgTaskBanner';
import { BusyIndicator } from '../widgets/BusyIndicator';
import { Icon } from '../widgets/Icon';
import { Touch } from '../widgets/Touch';
import { textStyles } from '../widgets/textStyles';
import { SettingsPage } from './SettingsPage';

export function SettingsSwitchAccountsScreen() {
  const send = useSend();
  const current = useRead(StoreSelectors.getAuthUsername);
  const accounts = useRead(StoreSelectors.getUserAllAccounts);
  const isBusy = useRead(StoreSelectors.getUserAccountsIsBusy);

  // A switch that never ended must not keep the next visit waiting.
  useEffect(() => () => void send(ActionCreators.userSwitchAccountClearBusy()), [send]);

  if (isBusy) return <BusyIndicator />;
  const leave = (username: string) => send(ActionCreators.userLeaveAccount(username));
  return (
    <View style={styles.page}>
      <BgTaskBanner />
      <SettingsPage>
        <AccountCard username={current} isCurrent onRemove={() => leave(current)} />
        {accounts
          .filter(({ username }) => username !== current)
          .map((account) => (
            <AccountCard
              key={account.username}
              username={account.username}
              onSwitch={() => send(ActionCreators.userSwitchAccountAttempt(account, true))}
              onRemove={() => leave(account.username)}
            />
          ))}
        <Touch
          aria-label="Add new account"
          onPress={() => send(ActionCreators.navToSettingsSwitchAccountsLogin())}
          style={styles.account}
        >
          <Icon name="plus" />
          <Text style={textStyles.text}>Add new account</Text>
        </Touch>
      </SettingsPage>
    </View>
  );
}

type AccountCardProps = {
  username: string;
  isCurrent?: boolean;
  onSwitch?: () => void;
  onRemove: () => void;
};

function AccountCard({ username, isCurrent, onSwitch, onRemove }: AccountCardProps) {
  return (
    <View style={styles.card}>
      <Touch
        aria-label={username}
        aria-selected={isCurrent}
        disabled={isCurrent}
        onPress={onSwitch}
        style={styles.account}
      >
        <Icon name="user" color={Look.icon} />
        <Text numberOfLines={1} style={[textStyles.text, styles.name]}>
          {username}
        </Text>
        {isCurrent && <Icon name="circle-check" color={Colors.skyBlue} />}
      </Touch>
      <Touch aria-label={`Remove ${username}`} onPress={onRemove}>
        <Icon name="trash-2" color={Look.alert} />
      </Touch>
    </View>
  );
}

const styles = StyleSheet.create({
  page: { flex: 1 },
  card: {
    flexDirection: 'row',
    alignItems: 'center',
    paddingRight: Look.space.s,
    borderBottomWidth: 1,
    borderBottomColor: Look.line,
  },
  account: {
    flex: 1,
    minWidth: 0,
    minHeight: 60,
    flexDirection: 'row',
    justifyContent: 'flex-start',
    gap: Look.space.m,
    paddingHorizontal: Look.space.l,
  },
  name: { flex: 1 },
});
