import type { Country } from '../services/accountRecords';
import { type ActionOf, type ReducerHandlers, reducerOf } from '../shell/store/slices';

export type UiCountryState = { countryList: Country[] };

export const INITIAL_STATE: UiCountryState = { countryList: [] };

export const Actions = {
  uiGetCountryListAttempt: () => ({ type: 'UI_GET_COUNTRY_LISTS_ATTEMPT' }) as const,
  uiGetCountryListSuccess: (country: Country[]) =>
    ({ type: 'UI_GET_COUNTRY_LISTS_SUCCESS', country }) as const,
};

export const ACTION_HANDLERS: ReducerHandlers<UiCountryState, ActionOf<typeof Actions>> = {
  UI_GET_COUNTRY_LISTS_SUCCESS: (_, { country }) => ({ countryList: country }),
};

export const reducer = reducerOf(INITIAL_STATE, ACTION_HANDLERS);

export const Selectors = {
  getUiCountryList: (state: UiCountryState) => state.countryList,
};
