import { format } from 'date-fns/format';
import type { TimeTableItem as Entry, PlanFields, PlanItem as PlanItemRecord } from '../records';
import { readServerDate } from '../serverDate';
import { assetAddress, createFieldGetter, fileAddress } from './fields';
import { mediaOfPlans } from './media';

const plan = createFieldGetter<PlanFields>();

export const Plan = {
  getId: plan('Id'),
  getExtId: plan('ExtId'),
  getName: plan('Name', ''),
  getDescription: plan('Description'),
  getIntroduction: plan('Introduction'),
  getIntroductionMD: plan('Introduction_MarkDown'),
  getStartDate: (record: PlanFields) => readServerDate(record.StartDate),
  getEndDate: (record: PlanFields) => readServerDate(record.EndDate),
  getImage: ({ ImagePath: path }: PlanFields) =>
    !path || /^(?:plan|Content\/Images)\//.test(path) ? assetAddress(path) : fileAddress(path),
  getSessionId: plan('SessionId'),
  getUserId: plan('UserId'),
  getSharedParentId: plan('SharedParentId'),
  getAllMediaUrls: mediaOfPlans,
};

const item = createFieldGetter<PlanItemRecord>();

export const PlanItem = {
  getId: item('Id'),
  getPlanId: item('PlanId'),
  getPlanItemTypeId: item('PlanItemTypeId'),
  getTitle: item('Title'),
  getName: item('Name'),
  getDescription: item('Description'),
  getNotes: item('Notes'),
  getStartDate: (record: PlanItemRecord) => readServerDate(record.StartDate),
  getEndDate: (record: PlanItemRecord) => readServerDate(record.EndDate),
  /** Such as "9:05 AM". */
  getEndTime: (record: PlanItemRecord) => {
    const end = readServerDate(record.EndDate);
    return end && format(end, 'h:mm a');
  },
  getTime: item('Time'),
  getDistanceAndTime: item('distanceAndTime'),
  getLeId: item('LeId'),
  getLeSessionId: item('SessionId'),
};

const entry = createFieldGetter<Entry>();

export const TimeTableItem = {
  getId: entry('Id'),
  getPlanId: entry('PlanId'),
  getPlanItemTypeId: entry('PlanItemTypeId'),
  getDescription: entry('Description'),
  getSubject: entry('Subject'),
  getRoom: entry('Room'),
  getHubName: entry('HubName'),
  getSubGroupName: entry('SubGroupName'),
  getStartDate: (record: Entry) => readServerDate(record.StartDate),
  getStartTime: entry('StartTime'),
  getEndTime: entry('EndTime'),
  getLeId: entry('LeId'),
  getLeName: entry('LeName'),
  getLeSessionId: entry('SessionId'),
};
