import type { LeApi } from '../services/LeApi';
import type { Flow } from '../shell/flows';

/** The flows that change plans and their items; `LeFlows` starts them. */
export const PlanEditFlows = (_leApi: LeApi): (() => Flow)[] => [];
