import type { LeApi } from '../services/LeApi';
import type { Flow } from '../shell/store/flows';
import { watchTimes } from './keptTimers';
import { watchGetLe } from './LessonFlows';
import * as Answers from './questions/AnswerFlows';
import * as Sync from './questions/AnswerSyncFlows';
import { watchJournalOfAnswer } from './questions/JournalNoticeFlow';
import * as Tabs from './TabFlows';
import * as Timers from './TimerFlows';

/** The flows of the opened lesson; `LeFlows` starts them. */
export const PlayerFlows = (leApi: LeApi): (() => Flow)[] => [
  Answers.watchSaveAnswer,
  Answers.watchFetchAnswers,
  watchGetLe(leApi),
  Sync.watchSyncAnswers(leApi),
  Timers.watchStartIndividualTimer,
  Timers.watchStartOverallTimer,
  Timers.watchEndOverallTimer,
  Timers.watchSyncIndividualTimer(leApi),
  Timers.watchSyncOverallTimer(leApi),
  Timers.watchTimeIsUp,
  Timers.watchTimeWasUp,
  ...watchTimes,
  Answers.watchAnswerAddAttachment,
  Answers.watchAnswerRemoveAttachment,
  Answers.watchAnswerRemoveAttachmentApi,
  Answers.watchAnswerRemoveAttachmentSuccess,
  Sync.watchCheckAnswerCompletion,
  watchJournalOfAnswer,

  Tabs.watchGetLastViewedTab,
  Tabs.watchSaveLastViewedTab,
  Tabs.watchDecreaseFontSize,
  Tabs.watchIncreaseFontSize,
];
