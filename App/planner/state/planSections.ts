import type { PlanEntity } from '../../storage/records';
import type { PlanFilter } from '../UiPlannerSlice';
import { dayOf } from './planRecords';

/** The newest first. */
export function shownPlans(plans: PlanEntity[], filter: PlanFilter, userId: number | undefined) {
  const wanted = filter.name.toLowerCase();
  const isOwn = ({ UserId, SessionUserType }: PlanEntity) => UserId === userId || !!SessionUserType;
  const start = ({ StartDate = '' }: PlanEntity) => StartDate;
  return plans
    .filter((plan) => !filter.showOnlyMyPlans || isOwn(plan))
    .filter(({ Name = '' }) => Name.toLowerCase().includes(wanted))
    .sort((a, b) => (start(a) > start(b) ? -1 : Number(start(a) < start(b))));
}

/** A plan is current from its first to its last day. */
export function sectionsOf(plans: PlanEntity[], today: string) {
  const isPast = ({ EndDate }: PlanEntity) => dayOf(EndDate) < today;
  const isUpcoming = ({ StartDate }: PlanEntity) => dayOf(StartDate) > today;
  return [
    {
      title: 'CURRENT SCHEDULE',
      data: plans.filter((plan) => !isPast(plan) && !isUpcoming(plan)),
    },
    { title: 'UPCOMING SCHEDULE', data: plans.filter(isUpcoming) },
    { title: 'PAST SCHEDULE', data: plans.filter(isPast) },
  ];
}
