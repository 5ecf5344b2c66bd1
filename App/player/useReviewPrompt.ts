import { useEffect, useEffectEvent } from 'react';
import { ActionCreators } from '../shell/store/ActionCreators';
import { useRead, useSend } from '../shell/store/hooks';
import { StoreSelectors } from '../shell/store/StoreSelectors';
import { Accessors } from '../storage/Accessors';

/**
 * Opens the review dialog when the learner has answered all questions of the lesson. In a timed lesson, the dialog
 * opens after "Submit" instead.
 */
export function useReviewPrompt(leId: number) {
  const send = useSend();
  const le = useRead(StoreSelectors.getLe, leId);
  const hasReviewed = useRead(StoreSelectors.getLeHasReviewed);
  const completion = useRead(StoreSelectors.getLeAnswerCompletion);
  const askForReviewIfDone = useEffectEvent(() => {
    const pointCompletions = Object.values(completion ?? {});
    const isDone =
      pointCompletions.length > 0 && pointCompletions.every(({ percentDone }) => percentDone === 1);
    if (le && isDone && !hasReviewed && Accessors.LE.isLearner(le) && !le.TimeRequiredSelected) {
      send(ActionCreators.uiLeLibraryShowReviewModal(true));
    }
  });
  useEffect(() => {
    if (completion) askForReviewIfDone();
  }, [completion]);
}
