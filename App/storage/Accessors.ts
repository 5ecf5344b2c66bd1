import { ForumPostFile, ForumTopic, ForumUserInfo } from './accessors/forum';
import { Assessment, Journal, JournalAttachment } from './accessors/journals';
import { Download, Folder, LE, MCQ, Phase, Point, Sitemap, Step } from './accessors/lessons';
import { Account, Hub, HubAssessments, HubUser, User, UserProfile } from './accessors/people';
import { Plan, PlanItem, TimeTableItem } from './accessors/plans';

/** Getters for records from the server and from the device's database, such as `Accessors.LE.getName(le)`. */
export const Accessors = {
  Journal,
  JournalAttachment,
  LE,
  Phase,
  Plan,
  PlanItem,
  TimeTableItem,
  Point,
  Sitemap,
  Step,
  MCQ,
  UserProfile,
  User,
  Download,
  Assessment,
  Account,
  Hub,
  HubUser,
  HubAssessments,
  Folder,
  ForumUserInfo,
  ForumTopic,
  ForumPostFile,
};
