import { combineReducers } from 'redux';
import * as UiCountrySlice from '../../account/UiCountrySlice';
import * as UiUserSlice from '../../account/UiUserSlice';
import * as UiForumSlice from '../../forum/UiForumSlice';
import * as UiHubsSlice from '../../hubs/UiHubsSlice';
import * as UiJournalSlice from '../../journal/UiJournalSlice';
import * as UiLeSlice from '../../library/UiLeSlice';
import * as UiChatsSlice from '../../offline_chat/UiChatsSlice';
import * as UiTimetableSlice from '../../planner/timetable/UiTimetableSlice';
import * as UiPlannerSlice from '../../planner/UiPlannerSlice';
import * as UiKarSlice from '../../player/UiKarSlice';
import * as UiDrawerSlice from './UiDrawerSlice';

/** UI state that is kept when a screen closes, but is not saved on the device. */
export const reducer = combineReducers({
  drawer: UiDrawerSlice.reducer,
  user: UiUserSlice.reducer,
  country: UiCountrySlice.reducer,
  le: UiLeSlice.reducer,
  kar: UiKarSlice.reducer,
  chats: UiChatsSlice.reducer,
  planner: UiPlannerSlice.reducer,
  hubs: UiHubsSlice.reducer,
  forum: UiForumSlice.reducer,
  timetable: UiTimetableSlice.reducer,
  journal: UiJournalSlice.reducer,
});

export const Actions = {
  ...UiDrawerSlice.Actions,
  ...UiUserSlice.Actions,
  ...UiCountrySlice.Actions,
  ...UiLeSlice.Actions,
  ...UiKarSlice.Actions,
  ...UiChatsSlice.Actions,
  ...UiPlannerSlice.Actions,
  ...UiHubsSlice.Actions,
  ...UiForumSlice.Actions,
  ...UiTimetableSlice.Actions,
  ...UiJournalSlice.Actions,
};
