import type { LeApi } from '../services/LeApi';
import type { Flow } from '../shell/flows';
import * as Answers from './AnswerFlows';
import { watchGetLe } from './LessonFlows';
import * as Tabs from './TabFlows';

/** The flows of the opened lesson; `LeFlows` starts them. */
export const PlayerFlows = (leApi: LeApi): (() => Flow)[] => [
  Answers.watchSaveAnswer,
  Answers.watchFetchAnswers,
  watchGetLe(leApi),
  Answers.watchAnswerAddAttachment,
  Answers.watchAnswerRemoveAttachment,
  Answers.watchAnswerRemoveAttachmentApi,
  Answers.watchAnswerRemoveAttachmentSuccess,

  Tabs.watchGetLastViewedTab,
  Tabs.watchSaveLastViewedTab,
  Tabs.watchDecreaseFontSize,
  Tabs.watchIncreaseFontSize,
];
