import { combineFlows, restartOnUserChange } from '../shell/store/flows';
import { lessonFlow, prefetchLessonFlow } from './LessonFlows';
import { AnswerFlows, fetchAnswers } from './questions/AnswerFlows';
import { AnswerSyncFlows } from './questions/AnswerSyncFlows';
import { journalNoticeFlow } from './questions/JournalNoticeFlow';
import { SubmitFlows } from './sending/SubmitFlows';
import { TabFlows } from './TabFlows';
import { TimerFlows, TimerSyncFlows } from './timers/TimerFlows';

/**
 * Answers, submissions and timers must be saved even if the user signs out or switches roles meanwhile, so their flows
 * keep running. The flows in the inner list only load data for the screen, and are cancelled and restarted then.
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
