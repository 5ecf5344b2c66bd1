import { combineFlows } from '../../shell/store/flows';
import { watchJobs } from './JobRunner';
import { jobTable } from './jobTable';
import { watchUnsent } from './unsent';

export const BgTaskFlows = combineFlows([() => watchUnsent(jobTable), () => watchJobs(jobTable)]);
