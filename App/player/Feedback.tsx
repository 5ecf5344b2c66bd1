import { useState } from 'react';
import { useRead } from '../shell/store/hooks';
import { StoreSelectors } from '../shell/store/StoreSelectors';
import { selectAnswer } from './questions/answerSelectors';
import { ViewComment } from './questions/ViewComment';
import type { StepProps } from './stepProps';

type LessonProps = Pick<StepProps, 'isOverallLETimerExist' | 'sessionId' | 'leId'>;

/** False while a timed lesson is not finished: until then, learners may not see how their answers were marked. */
export function useIsFeedbackVisible({ isOverallLETimerExist, sessionId, leId }: LessonProps) {
  const { timerStatus } = useRead(StoreSelectors.getLeTimer, sessionId, leId);
  return !isOverallLETimerExist || timerStatus === 3;
}

const LONG_AGO = '1970-01-01T00:00:00Z';

type FeedbackProps = LessonProps & Pick<StepProps, 'step' | 'comment' | 'fontSize'>;

export function Feedback(props: FeedbackProps) {
  const { sessionId, step, comment, fontSize } = props;
  const entry = useRead(selectAnswer, sessionId, step.Id);
  // `ViewComment` hides comments that are older than `answeredDate`. While the learner edits a submitted answer, keep
  // the date of the submitted version, so that the comment on it stays visible.
  const keepsDate = !entry || (entry.submitted && entry.edited);
  const [answeredDate, setAnsweredDate] = useState(keepsDate ? LONG_AGO : entry.answeredDate);
  if (!keepsDate && answeredDate !== entry.answeredDate) setAnsweredDate(entry.answeredDate);
  if (!useIsFeedbackVisible(props)) return null;
  return (
    <ViewComment
      comment={comment}
      fontSize={fontSize}
      Points={entry?.Points}
      MaxPoints={entry?.MaxPoints}
      attachmentsEducator={entry?.attachmentsEducator ?? []}
      answeredDate={answeredDate}
      commentedDate={entry?.commentedDate}
    />
  );
}
