import { type ActionOf, type Handlers, reducerOf } from '../shell/slices';

export type TimetableState = { selectedDay: string };

export const INITIAL_STATE: TimetableState = { selectedDay: '' };

export const Actions = {};

export const ACTION_HANDLERS: Handlers<TimetableState, ActionOf<typeof Actions>> = {};

export const reducer = reducerOf(INITIAL_STATE, ACTION_HANDLERS);

export const Selectors = {};
