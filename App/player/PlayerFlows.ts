import type { LeApi } from '../services/LeApi';
import { type Flow, forEachVisit, fork } from '../shell/store/flows';
import { watchTimes } from './keptTimers';
import { watchGetLe } from './LessonFlows';
import * as Answers from './questions/AnswerFlows';
import * as Sync from './questions/AnswerSyncFlows';
import { watchJournalOfAnswer } from './questions/JournalNoticeFlow';
import * as Tabs from './TabFlows';
import * as Timers from './TimerFlows';

/** The flows of the opened lesson. What the learner writes is kept whoever is here; what is shown belongs to a visit. */
export const PlayerFlows = (leApi: LeApi) =>
  function* (): Flow {
    const flows = [
      Answers.watchSaveAnswer,
      Answers.watchAnswerAddAttachment,
      Answers.watchAnswerRemoveAttachment,
      Answers.watchAnswerRemoveAttachmentApi,
      Answers.watchAnswerRemoveAttachmentSuccess,
      Timers.watchStartIndividualTimer,
      Timers.watchStartOverallTimer,
      Timers.watchEndOverallTimer,
      Timers.watchTimeIsUp,
      Timers.watchTimeWasUp,
      ...watchTimes,
      watchJournalOfAnswer,
      Tabs.watchSaveLastViewedTab,
      Tabs.watchDecreaseFontSize,
      Tabs.watchIncreaseFontSize,
      forEachVisit([
        Answers.watchFetchAnswers,
        watchGetLe(leApi),
        Sync.watchSyncAnswers(leApi),
        Sync.watchCheckAnswerCompletion,
        Timers.watchSyncIndividualTimer(leApi),
        Timers.watchSyncOverallTimer(leApi),
        Tabs.watchGetLastViewedTab,
      ]),
    ];
    for (const flow of flows) yield* fork(flow);
  };
