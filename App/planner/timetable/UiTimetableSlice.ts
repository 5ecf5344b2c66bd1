import { type ActionOf, type ReducerHandlers, reducerOf } from '../../shell/store/slices';

export type UiTimetableState = { showTimeTable: boolean };

export const INITIAL_STATE: UiTimetableState = { showTimeTable: true };

export const Actions = {
  uiTimeTableSetHideShow: (showTimeTable: boolean) =>
    ({ type: 'UI_TIMETABLE_SET_CALENDER_HIDESHOW', showTimeTable }) as const,
};

export const ACTION_HANDLERS: ReducerHandlers<UiTimetableState, ActionOf<typeof Actions>> = {
  UI_TIMETABLE_SET_CALENDER_HIDESHOW: (_, { showTimeTable }) => ({ showTimeTable }),
};

export const reducer = reducerOf(INITIAL_STATE, ACTION_HANDLERS);

export const Selectors = {
  getUiTimeTableCalenderShow: (state: UiTimetableState) => state.showTimeTable,
};
