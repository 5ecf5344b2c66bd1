import type { LeApi } from '../services/LeApi';
import type { Flow } from '../shell/flows';

/** The flows of the assessments; `LeFlows` starts them. */
export const AssessmentFlows = (_leApi: LeApi): (() => Flow)[] => [];
