import type { City, LeApi } from '../../services/LeApi';
import type { ApiReply } from '../../services/request';
import { ActionCreators, type AppAction } from '../../shell/store/ActionCreators';
import { asker } from '../../shell/store/asker';
import {
  call,
  type Flow,
  handleLatest,
  handleOneAtATime,
  put,
  select,
} from '../../shell/store/flows';
import { StoreSelectors } from '../../shell/store/StoreSelectors';

/** Fetches what one field of the library's filter offers. */
function* lookUp<Entry>(
  ask: (token: string, roleKey: string) => Promise<ApiReply<Entry[]>>,
  success: (entries: Entry[]) => AppAction,
  failure: (errorMessage?: string) => AppAction,
): Flow {
  // The service tells guests nothing, and their library has nothing to filter.
  if (yield* select(StoreSelectors.getAuthGuestStatus)) return yield* put(success([]));
  if (!(yield* select(StoreSelectors.getAppIsOnline))) return yield* put(failure('App is offline'));
  const { token, roleKey } = yield* asker();
  const reply = yield* call(ask, token, roleKey);
  yield* put(reply.ok ? success(reply.data ?? []) : failure());
}

export const watchGetAllCountries = (leApi: LeApi) => () =>
  handleOneAtATime('GET_ALL_COUNTRIES_ATTEMPT', () =>
    lookUp(
      leApi.getAllCountries,
      ActionCreators.getAllCountriesSuccess,
      ActionCreators.getAllCountriesFailure,
    ),
  );

/** The same place is often listed twice, in other letters or with a number behind it. */
export function distinctCities(cities: City[]) {
  const seen = new Set<string>();
  return cities.filter(({ CityName }) => {
    const plain = CityName?.replace(/[^a-z ]/gi, '').trim();
    // Nothing is left of a name in another script: it is compared as it stands.
    const name = (plain || CityName || '').toLowerCase();
    return name !== '' && !seen.has(name) && seen.add(name);
  });
}

/** The country chosen last is the one whose cities are shown. */
export const watchGetAllCities = (leApi: LeApi) => () =>
  handleLatest('GET_ALL_CITIES_ATTEMPT', ({ id }) =>
    lookUp(
      (token, roleKey) => leApi.getAllCities(token, roleKey, id),
      (cities) => ActionCreators.getAllCitiesSuccess(distinctCities(cities)),
      ActionCreators.getAllCitiesFailure,
    ),
  );

export const watchGetAllSubjects = (leApi: LeApi) => () =>
  handleOneAtATime('GET_ALL_SUBJECT_ATTEMPT', () =>
    lookUp(
      leApi.getAllSubjects,
      ActionCreators.getAllSubjectSuccess,
      ActionCreators.getAllSubjectFailure,
    ),
  );

export const watchGetAllSchoolLevels = (leApi: LeApi) => () =>
  handleOneAtATime('GET_ALL_SCHOOL_LEVELS_ATTEMPT', () =>
    lookUp(
      leApi.getAllSchoolLevels,
      ActionCreators.getAllSchoolLevelsSuccess,
      ActionCreators.getAllSchoolLevelsFailure,
    ),
  );

export const watchGetAllSyllabus = (leApi: LeApi) => () =>
  handleOneAtATime('GET_ALL_SYLLABUS_ATTEMPT', () =>
    lookUp(
      leApi.getAllSyllabus,
      ActionCreators.getAllSyllabusSuccess,
      ActionCreators.getAllSyllabusFailure,
    ),
  );
