import { switchRoleJobs } from '../../account/SwitchRoleJob';
import { assessmentJobs } from '../../journal/AssessmentJobs';
import { journalJobs } from '../../journal/JournalJobs';
import { mediaJobs } from '../../library/downloads/MediaJobs';
import { planJobs } from '../../planner/PlanJobs';
import type { LeApi } from '../../services/LeApi';
import type { PlannerApi } from '../../services/PlannerApi';
import type { UserApi } from '../../services/UserApi';
import { answerFileJobs } from './AnswerFileJobs';
import { answerJobs } from './AnswerJobs';
import type { JobHandlers } from './handling';
import { reviewJobs } from './ReviewJob';
import { timerJobs } from './TimerJobs';

/** Who handles what: every feature brings the handlers of its own kinds. */
export const jobTable = (leApi: LeApi, plannerApi: PlannerApi, userApi: UserApi): JobHandlers => ({
  ...timerJobs(leApi),
  ...answerJobs(leApi),
  ...answerFileJobs(leApi),
  ...reviewJobs(leApi),
  ...switchRoleJobs(userApi),
  ...journalJobs(leApi),
  ...mediaJobs,
  ...assessmentJobs(leApi),
  ...planJobs(plannerApi),
});
