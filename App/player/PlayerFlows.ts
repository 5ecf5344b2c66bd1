import type { LeApi } from '../services/LeApi';
import type { Flow } from '../shell/flows';
import { watchJournalOfAnswer } from './JournalNoticeFlow';

/** The flows of the opened lesson; `LeFlows` starts them. */
export const PlayerFlows = (_leApi: LeApi): (() => Flow)[] => [watchJournalOfAnswer];
