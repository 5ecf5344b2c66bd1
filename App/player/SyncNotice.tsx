import { StyleSheet, Text, View } from 'react-native';
import { ActionCreators } from '../shell/store/ActionCreators';
import { useRead, useSend } from '../shell/store/hooks';
import { StoreSelectors } from '../shell/store/StoreSelectors';
import { Look, Metrics } from '../shell/theme';
import { Button } from '../widgets/Button';
import { textStyles } from '../widgets/textStyles';

type SyncNoticeProps = { leId: number; sessionId: number };

/** The server's answers are not here: a question that looks open may have been answered on another device. */
export function SyncNotice({ leId, sessionId }: SyncNoticeProps) {
  const send = useSend();
  const isOnline = useRead(StoreSelectors.getAppIsOnline);
  const hasFailed = useRead(StoreSelectors.getLeHasSyncFailed);
  if (!hasFailed || !isOnline) return null;
  const retry = () => {
    send(ActionCreators.leSyncAnswers(leId, sessionId));
    send(ActionCreators.sessionResultStatusAttempt(sessionId, leId));
  };
  return (
    <View role="alert" style={styles.notice}>
      <Text style={[textStyles.small, styles.text]}>
        Answers that you gave on another device could not be loaded.
      </Text>
      <Button text="Try again" kind="text" onPress={retry} />
    </View>
  );
}

const styles = StyleSheet.create({
  notice: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: Look.space.s,
    paddingHorizontal: Metrics.marginHorizontal,
    backgroundColor: Look.tintRed,
  },
  text: { flex: 1 },
});
