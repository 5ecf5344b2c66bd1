import { isIos } from '../../platform/device';

export const DebugConfig = {
  /** The server environment: 0 to 6, see `environments`. */
  useDevAPI: 0,
  /** Canned replies in place of the authentication, learning and itinerary services. */
  useFixtures: false,
  /** The development warning overlay. */
  yellowBox: false,
};

const bases = (host: string, tokens = host) => ({
  authApi: `https://auth.${tokens}.example`,
  leApi: `https://learning.${host}.example`,
  plannerApi: `https://itinerary.${host}.example`,
  webAppApi: `https://www.${host}.example`,
  storeApi: `https://store.${host}.example`,
  userApi: `https://user.${host}.example`,
});

const development = {
  forumApi: 'https://forum.tiro-test.example',
  countryApi: 'https://country.tiro-test.example',
  assetUrl: 'https://assets.tiro-dev.example/',
  assetUrlNew: 'https://assets.tiro-dev.example/',
  forumAssetUrl: 'https://forum-assets.tiro-dev.example/',
};

const mainFamily = {
  ...development,
  ...bases('tiro'),
  ApiServer: 'Production',
  forumApi: 'https://forum.tiro.example',
  countryApi: 'https://country.tiro.example',
  assetUrl: 'https://assets.tiro.example/',
  assetUrlNew: 'https://assets.tiro.example/',
  forumAssetUrl: 'https://forum-assets.tiro.example/',
};

const environments: Record<number, typeof mainFamily> = {
  0: mainFamily,
  1: {
    ...development,
    ...bases('tiro2'),
    ApiServer: 'Production 2',
    forumApi: 'https://forum.tiro.example',
    assetUrl: 'https://assets.tiro2.example/',
    assetUrlNew: 'https://assets.tiro2.example/',
    forumAssetUrl: 'https://forum-assets.tiro.example/',
  },
  2: { ...development, ...bases('tiro-staging', 'tiro2-staging'), ApiServer: 'Staging' },
  3: { ...development, ...bases('tiro2-staging'), ApiServer: 'Staging 2' },
  4: { ...development, ...bases('tiro-test'), ApiServer: 'Test' },
  5: { ...development, ...bases('tiro2-test'), ApiServer: 'Test 2' },
  6: { ...development, ...bases('tiro2-acceptance'), ApiServer: 'TestAcc' },
};

const maps = (origin: string) => ({
  googleAutocompleteAPIUrl: `${origin}/maps/api/place/autocomplete/json?&input=`,
  googlePlaceDetailsAPIUrl: `${origin}/maps/api/place/details/json?`,
  googleDistanceMatrixApiUrl: `${origin}/maps/api/distancematrix/json?`,
  /** Pictures of the map, by zoom, column and row. */
  mapTiles: `${origin}/maps/tiles/{z}/{x}/{y}`,
});

/** One origin that serves everything under its own prefixes. */
const behind = (origin: string) => ({
  authApi: `${origin}/auth`,
  leApi: `${origin}/learning`,
  plannerApi: `${origin}/itinerary`,
  webAppApi: `${origin}/web`,
  storeApi: `${origin}/store`,
  userApi: `${origin}/user`,
  forumApi: `${origin}/forum`,
  countryApi: `${origin}/country`,
  assetUrl: `${origin}/assets/`,
  assetUrlNew: `${origin}/assets/`,
  forumAssetUrl: `${origin}/forum-assets/`,
  geoLocationApi: `${origin}/geo/json`,
  productSite: `${origin}/web`,
  ...maps(origin),
});

/** Everything that is secret or belongs to one installation is empty here and comes from the settings. */
const defaults = {
  ...maps('https://maps.example'),
  geoLocationApi: 'https://geo.example/json',
  googleAPIKey: '',
  clientId: '',
  clientSecret: '',
  clientIdExternalLogin: '',
  clientSecretExternalLogin: '',
  /** Sign the access keys of the social sign-ins: Google has its own, Facebook and Apple share the other. */
  googleLoginKey: '',
  externalLoginKey: '',
  /** Marks what is signed as the app's own. */
  externalLoginWord: '',
  googleClientId: '',
  facebookClientId: '',
  appleClientId: '',
  /** A stand-in for the pages of all providers, as the sandbox has one. Without it their own are asked. */
  signInProviders: '',
  authenticationScope: 'openid offline_access tiro_auth_api',
  codePushVersion: '1.8.5.1480',
  /** The product's own site, for its privacy page. */
  productSite: 'https://tiro.example',
  /** The app's number in Apple's store, for its review page. */
  appStoreId: '',
  /** Only for tests in a browser: the name of a global that stands in for the kit of the Bluetooth chat. */
  testMeshKit: '',
  currentAppReviewVersion: 1,
  bgRetryCount: 0,
};

export type Config = typeof defaults & typeof mainFamily;

export const environment = (useDevAPI: number): Config => ({
  ...defaults,
  ...(environments[useDevAPI] ?? mainFamily),
});

/** Filled by `configure` before anything reads it. */
export const AppConfig: Config = environment(DebugConfig.useDevAPI);

/**
 * What the settings name wins over the environment. `backend` stands for all addresses that are not named themselves;
 * a pair `{ios, other}` holds one value for iOS and one for every other platform.
 */
export function configure(settings: Record<string, unknown>) {
  const { backend, useDevAPI = DebugConfig.useDevAPI, useFixtures } = settings;
  DebugConfig.useFixtures = useFixtures === true;
  const chosen: Record<string, unknown> = {
    ...environment(Number(useDevAPI)),
    ...(typeof backend === 'string' ? behind(backend.replace(/\/$/, '')) : {}),
  };
  for (const key of Object.keys(chosen)) {
    const given = settings[key];
    const value =
      given && typeof given === 'object'
        ? (given as Record<string, unknown>)[isIos ? 'ios' : 'other']
        : given;
    if (typeof value === typeof chosen[key]) chosen[key] = value;
  }
  Object.assign(AppConfig, chosen);
}
