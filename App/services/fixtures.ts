import { create as createAuthApi } from './AuthApi';
import { create as createLeApi } from './LeApi';
import { create as createPlannerApi } from './PlannerApi';
import type { ApiReply } from './request';

const REFUSED = 'The sample data cannot be changed';

/** The reply of methods without sample data: nothing for those that read, an error for those that change something. */
const otherwise = (name: string): ApiReply<never[]> =>
  /^(get|list|sync)/.test(name)
    ? { ok: true, data: [] }
    : { ok: false, status: 405, data: { Message: REFUSED }, problem: REFUSED };

/** Replaces a client by one that returns sample data instead of sending requests. */
const canned = <Api extends object>(api: Api, answers: Partial<Api>): Api =>
  new Proxy(api, {
    get: (_, name) =>
      Reflect.get(answers, name) ??
      (typeof Reflect.get(api, name) === 'function'
        ? () => Promise.resolve(otherwise(String(name)))
        : undefined),
  });

type Samples = typeof import('./samples');
const sample =
  <Name extends keyof Samples>(name: Name) =>
  async () => ({ ok: true as const, data: (await import('./samples'))[name] });
const nothing = async () => ({ ok: true as const, data: null });

export const AuthApiFixture = canned(createAuthApi(''), {
  refreshToken: sample('refreshTokenFixture'),
  signIn: sample('signInFixture'),
});
export const LeApiFixture = canned(createLeApi(''), {
  /** Returns the same lesson for every id, but with the requested id: otherwise the page would wait for it forever. */
  get: async (Id: number) => ({
    ok: true as const,
    data: { ...(await import('./samples')).fullLeFixture, Id },
  }),
  list: sample('leListFixture'),
  submitAnswer: nothing,
  submitReflection: sample('reflectionFixture'),
  favoriteLE: nothing,
  unfavoriteLE: nothing,
  listJournal: sample('journalListFixture'),
  getComments: sample('commentsFixture'),
});
export const PlannerApiFixture = canned(createPlannerApi(''), {
  getFullPlans: sample('fullPlansFixture'),
});
