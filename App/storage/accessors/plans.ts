import { format } from 'date-fns/format';
import type { TimeTableItem as Entry, PlanFields, PlanItem as PlanItemRecord } from '../records';
import { readServerDate } from '../serverDate';
import { createFieldGetter, toAssetUrl, toFileUrl } from './fields';
import { mediaOfPlans } from './media';

const planField = createFieldGetter<PlanFields>();

export const Plan = {
  getId: planField('Id'),
  getExtId: planField('ExtId'),
  getName: planField('Name', ''),
  getDescription: planField('Description'),
  getIntroduction: planField('Introduction'),
  getIntroductionMD: planField('Introduction_MarkDown'),
  getStartDate: (record: PlanFields) => readServerDate(record.StartDate),
  getEndDate: (record: PlanFields) => readServerDate(record.EndDate),
  getImage: ({ ImagePath: path }: PlanFields) =>
    !path || /^(?:plan|Content\/Images)\//.test(path) ? toAssetUrl(path) : toFileUrl(path),
  getSessionId: planField('SessionId'),
  getUserId: planField('UserId'),
  getSharedParentId: planField('SharedParentId'),
  getAllMediaUrls: mediaOfPlans,
};

const itemField = createFieldGetter<PlanItemRecord>();

export const PlanItem = {
  getId: itemField('Id'),
  getPlanId: itemField('PlanId'),
  getPlanItemTypeId: itemField('PlanItemTypeId'),
  getTitle: itemField('Title'),
  getName: itemField('Name'),
  getDescription: itemField('Description'),
  getNotes: itemField('Notes'),
  getStartDate: (record: PlanItemRecord) => readServerDate(record.StartDate),
  getEndDate: (record: PlanItemRecord) => readServerDate(record.EndDate),
  /** The time in UTC, such as "9:05 AM". */
  getEndTime: (record: PlanItemRecord) => {
    const end = readServerDate(record.EndDate);
    return end && format(end, 'h:mm a');
  },
  getTime: itemField('Time'),
  getDistanceAndTime: itemField('distanceAndTime'),
  getLeId: itemField('LeId'),
  getLeSessionId: itemField('SessionId'),
};

const entryField = createFieldGetter<Entry>();

export const TimeTableItem = {
  getId: entryField('Id'),
  getPlanId: entryField('PlanId'),
  getPlanItemTypeId: entryField('PlanItemTypeId'),
  getDescription: entryField('Description'),
  getSubject: entryField('Subject'),
  getRoom: entryField('Room'),
  getHubName: entryField('HubName'),
  getSubGroupName: entryField('SubGroupName'),
  getStartDate: (record: Entry) => readServerDate(record.StartDate),
  getStartTime: entryField('StartTime'),
  getEndTime: entryField('EndTime'),
  getLeId: entryField('LeId'),
  getLeName: entryField('LeName'),
  getLeSessionId: entryField('SessionId'),
};
