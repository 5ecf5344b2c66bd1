import type { LeApi } from '../services/LeApi';
import type { JobHandlers } from '../storage/jobs/handling';

/** Until its handler stands here, a queued job is kept. */
export const assessmentJobs = (_leApi: LeApi): JobHandlers => ({});
