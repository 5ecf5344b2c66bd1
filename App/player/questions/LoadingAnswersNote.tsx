import { Text } from 'react-native';
import { useRead } from '../../shell/store/hooks';
import { StoreSelectors } from '../../shell/store/StoreSelectors';
import { textStyles } from '../../widgets/textStyles';

/** Shown at an unanswered question until the answers from the learner's other devices have been loaded. */
export function LoadingAnswersNote({
  sessionId,
  hasAnswer,
}: {
  sessionId: number;
  hasAnswer: boolean;
}) {
  const isGuest = useRead(StoreSelectors.getAuthGuestStatus);
  const isOnline = useRead(StoreSelectors.getAppIsOnline);
  const isSynced = useRead(StoreSelectors.getLeSyncSuccess);
  const areAnswersMissing = useRead(StoreSelectors.getLeAreAnswersMissing);
  if (hasAnswer || isGuest || !isOnline || sessionId <= 0 || (isSynced && !areAnswersMissing))
    return null;
  return (
    <Text role="status" style={textStyles.small}>
      {isSynced
        ? 'An answer that you gave elsewhere could not be loaded yet. It will be tried again.'
        : 'An answer that you gave elsewhere may be on its way.'}
    </Text>
  );
}
