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
import { watchUnsent } from './unsent';

/** What people hand in, and its way to the services. */
export const BgTaskFlows = (leApi: LeApi, plannerApi: PlannerApi, userApi: UserApi) =>
  function* (): Flow {
    yield* fork(watchAnswerUpsert);
    const handlers = jobTable(leApi, plannerApi, userApi);
    yield* fork(watchUnsent, handlers);
    yield* fork(watchJobs, handlers, userApi);
    yield* fork(watchJournalUpsert);
    yield* fork(watchAssessmentUpsert);
    yield* fork(watchReflectionUpsert);
  };
