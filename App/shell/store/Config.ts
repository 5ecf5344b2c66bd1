import { isIos } from '../../platform/device';

export const DebugConfig = {
  /** Number of the server environment, from 0 to 6, see `environments`. */
  useDevAPI: 0,
  /** Uses fixed sample replies instead of the authentication, learning and itinerary services. */
  useFixtures: false,
  /** Shows React Native's warnings on the screen during development. */
  yellowBox: false,
};

const serviceUrls = (host: string, authHost = host) => ({
  authApi: `https://auth.${authHost}.example`,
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

const production = {
  ...development,
  ...serviceUrls('tiro'),
  ApiServer: 'Production',
  forumApi: 'https://forum.tiro.example',
  countryApi: 'https://country.tiro.example',
  assetUrl: 'https://assets.tiro.example/',
  assetUrlNew: 'https://assets.tiro.example/',
  forumAssetUrl: 'https://forum-assets.tiro.example/',
};

const environments: Record<number, typeof production> = {
  0: production,
  1: {
    ...development,
    ...serviceUrls('tiro2'),
    ApiServer: 'Production 2',
    forumApi: 'https://forum.tiro.example',
    assetUrl: 'https://assets.tiro2.example/',
    assetUrlNew: 'https://assets.tiro2.example/',
    forumAssetUrl: 'https://forum-assets.tiro.example/',
  },
  2: { ...development, ...serviceUrls('tiro-staging', 'tiro2-staging'), ApiServer: 'Staging' },
  3: { ...development, ...serviceUrls('tiro2-staging'), ApiServer: 'Staging 2' },
  4: { ...development, ...serviceUrls('tiro-test'), ApiServer: 'Test' },
  5: { ...development, ...serviceUrls('tiro2-test'), ApiServer: 'Test 2' },
  6: { ...development, ...serviceUrls('tiro2-acceptance'), ApiServer: 'TestAcc' },
};

const mapUrls = (origin: string) => ({
  googleAutocompleteAPIUrl: `${origin}/maps/api/place/autocomplete/json?&input=`,
  googlePlaceDetailsAPIUrl: `${origin}/maps/api/place/details/json?`,
  googleDistanceMatrixApiUrl: `${origin}/maps/api/distancematrix/json?`,
  mapTiles: `${origin}/maps/tiles/{z}/{x}/{y}`,
});

/** Returns the URLs of a back end that has all services on one origin, such as the sandbox for development. */
const urlsOnOneOrigin = (origin: string) => ({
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
  ...mapUrls(origin),
});

/** Values that are empty here, such as secrets, come from the `settings.json` of each installation. */
const defaults = {
  ...mapUrls('https://maps.example'),
  geoLocationApi: 'https://geo.example/json',
  googleAPIKey: '',
  clientId: '',
  clientSecret: '',
  clientIdExternalLogin: '',
  clientSecretExternalLogin: '',
  // HMAC keys for the signature by which the server knows that a sign-in with a provider comes from this app. The first
  // key is for Google, the second for Facebook and Apple.
  googleLoginKey: '',
  externalLoginKey: '',
  /** Last part of the text that is signed with the two keys above. */
  externalLoginWord: '',
  googleClientId: '',
  facebookClientId: '',
  appleClientId: '',
  /** Base URL of a test server with fake sign-in pages of Google, Facebook and Apple. Empty: uses the real pages. */
  signInProviders: '',
  authenticationScope: 'openid offline_access tiro_auth_api',
  codePushVersion: '1.8.5.1480',
  /** Website with the privacy policy. */
  productSite: 'https://tiro.example',
  /** The app's id in Apple's App Store, for the links to its page there. */
  appStoreId: '',
  /** Only for browser tests: name of a global variable with a fake Bluetooth kit for the offline chat. */
  testMeshKit: '',
  currentAppReviewVersion: 1,
  bgRetryCount: 0,
};

export type Config = typeof defaults & typeof production;

const environment = (useDevAPI: number): Config => ({
  ...defaults,
  ...(environments[useDevAPI] ?? production),
});

/** The app's settings. They have default values until `configure` is called at the start of the app. */
export const AppConfig: Config = environment(DebugConfig.useDevAPI);

/**
 * Overwrites `AppConfig` with the values of `settings.json`. Values of the wrong type are ignored. `backend` is the
 * origin of all services that have no URL in the settings. If a value is an object `{ ios, other }`, iOS uses `ios`,
 * and all other platforms use `other`.
 */
export function configure(settings: Record<string, unknown>) {
  const { backend, useDevAPI = DebugConfig.useDevAPI, useFixtures } = settings;
  if (typeof useFixtures === 'boolean') DebugConfig.useFixtures = useFixtures;
  const config: Record<string, unknown> = {
    ...environment(Number(useDevAPI)),
    ...(typeof backend === 'string' ? urlsOnOneOrigin(backend.replace(/\/$/, '')) : {}),
  };
  for (const key of Object.keys(config)) {
    const setting = settings[key];
    const value =
      setting && typeof setting === 'object'
        ? (setting as Record<string, unknown>)[isIos ? 'ios' : 'other']
        : setting;
    if (typeof value === typeof config[key]) config[key] = value;
  }
  Object.assign(AppConfig, config);
}
