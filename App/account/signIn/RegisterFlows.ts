import { api } from '../../services/clients';
import { closePage, currentPageIf } from '../../shell/navigation/currentPage';
import { ActionCreators } from '../../shell/store/ActionCreators';
import { AppConfig } from '../../shell/store/Config';
import { call, handleLeading, OFFLINE_ERROR, put, select } from '../../shell/store/flows';
import { StoreSelectors } from '../../shell/store/StoreSelectors';
import { throwIfOffline } from '../../shell/store/serverRequests';
import { ToastHelper } from '../../shell/store/ToastHelper';
import { formError } from './formError';

const NO_LOCATION = { ip: '', city: '', region: '' };
const LOCATION_TIMEOUT_MS = 5000;

/**
 * Looks up the approximate location by IP address. Returns empty texts on failure, because signing up works without a
 * location.
 */
async function getUserLocation(): Promise<typeof NO_LOCATION> {
  try {
    const signal = AbortSignal.timeout(LOCATION_TIMEOUT_MS);
    const {
      ip = '',
      city = '',
      region = '',
    } = await (await fetch(AppConfig.geoLocationApi, { signal })).json();
    return { ip, city, region };
  } catch {
    return NO_LOCATION;
  }
}

export const registerFlow = handleLeading('ACCOUNT_REGISTER_ATTEMPT', function* (form) {
  const page =
    (yield* currentPageIf('authSignUp')) ?? (yield* currentPageIf('settingsSwitchAccountsSignUp'));
  yield* throwIfOffline(OFFLINE_ERROR);
  const { ip, city, region } = yield* call(getUserLocation);
  const reply = yield* call(
    api.user.register,
    form.username,
    form.email,
    form.firstName,
    form.lastName,
    form.password1,
    form.password2,
    ip,
    city,
    region,
    form.country?.CountryCode ?? '',
    form.DOBDate,
    form.parentEmail,
    form.needParentalConsent,
    form.agreePromo,
  );
  if (!reply.ok) throw formError('Unable to sign up!', reply);
  yield* put(ActionCreators.accountRegisterSuccess(reply.data));
  yield* closePage(page);
  ToastHelper.showSuccess(
    'Registration completed!',
    form.needParentalConsent
      ? 'We will send the confirmation email to your registered parent email shortly.'
      : 'You should receive a confirmation email shortly.',
  );
});

const FIRST_COUNTRY_CODE = 'MY';

/** Loads the list of countries. Shows no error message, because the sign-up form requests a missing list again. */
export const countryListFlow = handleLeading('UI_GET_COUNTRY_LISTS_ATTEMPT', function* () {
  if (!(yield* select(StoreSelectors.getAppIsOnline))) return;
  const { ok, data } = yield* call(api.country.getCountryList);
  if (!ok || !data?.length) return;
  const isFirst = ({ CountryCode }: { CountryCode: string }) => CountryCode === FIRST_COUNTRY_CODE;
  yield* put(
    ActionCreators.uiGetCountryListSuccess([
      ...data.filter(isFirst),
      ...data.filter((country) => !isFirst(country)),
    ]),
  );
});
