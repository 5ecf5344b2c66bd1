import { StyleSheet, Text, View } from 'react-native';
import { useRead } from '../../shell/store/hooks';
import { StoreSelectors } from '../../shell/store/StoreSelectors';
import { Look } from '../../shell/theme';
import { Button } from '../../widgets/Button';
import { showAlert } from '../../widgets/showAlert';
import { textStyles } from '../../widgets/textStyles';

type Question = { sessionId: number; questionId: number };

/** Whether the question may have an answer on the server that this device has not seen. */
export function useUnseenAnswer({ sessionId, questionId }: Question, isKnown: boolean) {
  const isGuest = useRead(StoreSelectors.getAuthGuestStatus);
  const isOnline = useRead(StoreSelectors.getAppIsOnline);
  const isSynced = useRead(StoreSelectors.getLeSyncSuccess);
  const hasFailed = useRead(StoreSelectors.getLeHasSyncFailed);
  const isDue = sessionId > 0 && !isGuest && isOnline && !isKnown;
  const earlier = useRead(StoreSelectors.getLeEarlierAnswer, sessionId, questionId);
  return {
    /** It may be here in a moment. */
    isAwaited: isDue && !isSynced,
    earlier: isKnown ? undefined : earlier,
    /** Asked before something is handed in that could replace it. */
    async mayReplace() {
      if (!isDue || !hasFailed) return true;
      const answer = await showAlert(
        'Hand in this answer?',
        'It is not known yet whether you have answered this question on another device. If so, this answer takes the place of that one.',
        [{ text: 'Cancel', style: 'cancel' }, { text: HAND_IN }],
      );
      return answer === HAND_IN;
    },
  };
}
const HAND_IN = 'Hand in';

type EarlierAnswerProps = {
  answer: string;
  fontSize: number;
  /** The answer is a choice, not a text to read. */
  isChoice?: boolean;
  onTake: () => void;
};

/** What was handed in on another device, beside a draft that was begun here without it. */
export const EarlierAnswer = ({ answer, fontSize, isChoice, onTake }: EarlierAnswerProps) => (
  <View role="note" style={styles.box}>
    <Text style={textStyles.strong}>You have answered this on another device.</Text>
    {!isChoice && <Text style={[textStyles.text, { fontSize }]}>{answer}</Text>}
    <Button text="Take that answer" kind="text" onPress={onTake} />
  </View>
);

const styles = StyleSheet.create({
  box: {
    alignItems: 'flex-start',
    marginTop: Look.space.s,
    padding: Look.space.m,
    borderRadius: Look.radius.card,
    backgroundColor: Look.tintBlue,
  },
});
