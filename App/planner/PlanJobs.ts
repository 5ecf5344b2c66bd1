import type { PlannerApi } from '../services/PlannerApi';
import type { JobHandlers } from '../storage/jobs/handling';

/** Until its handler stands here, a queued job is kept. */
export const planJobs = (_plannerApi: PlannerApi): JobHandlers => ({});
