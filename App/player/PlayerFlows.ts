import { combineFlows, restartOnUserChange } from '../shell/store/flows';
import { lessonFlow, prefetchLessonFlow } from './LessonFlows';
import { AnswerFlows, fetchAnswers } from './questions/AnswerFlows';
import { AnswerSyncFlows } from './questions/AnswerSyncFlows';
import { journalNoticeFlow } from './questions/JournalNoticeFlow';
import { SubmitFlows } from './sending/SubmitFlows';
import { TabFlows } from './TabFlows';
import { TimerFlows, TimerSyncFlows } from './timers/TimerFlows';

/**
 * The flows that save answers, submissions and timers keep running when the user signs out or switches roles, so that
 * nothing is lost. The flows in `restartOnUserChange` serve the lesson on the screen, so they are cancelled and
 * restarted.
 */
export const PlayerFlows = combineFlows([
  ...AnswerFlows,
  ...SubmitFlows,
  ...TimerFlows,
  journalNoticeFlow,
  restartOnUserChange([
    prefetchLessonFlow,
    lessonFlow,
    fetchAnswers,
    ...AnswerSyncFlows,
    ...TimerSyncFlows,
    ...TabFlows,
  ]),
]);
