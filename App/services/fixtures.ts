import { create as createAuthApi } from './AuthApi';
import { create as createLeApi } from './LeApi';
import { create as createPlannerApi } from './PlannerApi';
import type { ApiReply } from './request';

const READ_ONLY_ERROR = 'The sample data cannot be changed';

/** The reply of methods without sample data: an empty list if they read data, an error if they change data. */
const defaultReply = (name: string): ApiReply<never[]> =>
  /^(get|list|sync)/.test(name)
    ? { ok: true, data: [] }
    : { ok: false, status: 405, data: { Message: READ_ONLY_ERROR }, problem: READ_ONLY_ERROR };

/** Returns a client with the same methods as `api` that sends no requests, but returns sample data. */
const withSamples = <Api extends object>(api: Api, samples: Partial<Api>): Api =>
  new Proxy(api, {
    get: (_, name) =>
      Reflect.get(samples, name) ??
      (typeof Reflect.get(api, name) === 'function'
        ? () => Promise.resolve(defaultReply(String(name)))
        : undefined),
  });

type Samples = typeof import('./samples');
const replyWithSample =
  <Name extends keyof Samples>(name: Name) =>
  async () => ({ ok: true as const, data: (await import('./samples'))[name] });
const emptyReply = async () => ({ ok: true as const, data: null });

export const AuthApiFixture = withSamples(createAuthApi(''), {
  refreshToken: replyWithSample('refreshTokenFixture'),
  signIn: replyWithSample('signInFixture'),
});
export const LeApiFixture = withSamples(createLeApi(''), {
  /**
   * Returns the same lesson for every id, but with the requested `Id`, because the lesson's page waits for that id.
   */
  get: async (Id: number) => ({
    ok: true as const,
    data: { ...(await import('./samples')).fullLeFixture, Id },
  }),
  list: replyWithSample('leListFixture'),
  submitAnswer: emptyReply,
  submitReflection: replyWithSample('reflectionFixture'),
  favoriteLE: emptyReply,
  unfavoriteLE: emptyReply,
  listJournal: replyWithSample('journalListFixture'),
  getComments: replyWithSample('commentsFixture'),
});
export const PlannerApiFixture = withSamples(createPlannerApi(''), {
  getFullPlans: replyWithSample('fullPlansFixture'),
});
