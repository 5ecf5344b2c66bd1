import type { LeApi } from '../../services/LeApi';
import type { PlannerApi } from '../../services/PlannerApi';
import type { UserApi } from '../../services/UserApi';
import { type Flow, fork } from '../../shell/store/flows';
import { watchJobs } from './JobRunner';
import { jobTable } from './jobTable';
import {
  watchAnswerUpsert,
  watchAssessmentUpsert,
  watchJournalUpsert,
  watchReflectionUpsert,
} from './SubmissionFlows';

/** What people hand in, and its way to the services. */
export const BgTaskFlows = (leApi: LeApi, plannerApi: PlannerApi, userApi: UserApi) =>
  function* (): Flow {
    yield* fork(watchAnswerUpsert);
    yield* fork(watchJobs, jobTable(leApi, plannerApi, userApi), userApi);
    yield* fork(watchJournalUpsert);
    yield* fork(watchAssessmentUpsert);
    yield* fork(watchReflectionUpsert);
  };
