import { combineReducers } from 'redux';
import * as UiDrawerSlice from './UiDrawerSlice';

/** Screen state that outlives a screen but not a launch. Each feature owns its own part. */
export const reducer = combineReducers({
  drawer: UiDrawerSlice.reducer,
});
export type UiState = ReturnType<typeof reducer>;

export const Actions = {
  ...UiDrawerSlice.Actions,
};
