import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, afterEach, beforeAll, beforeEach, expect, vi } from 'vitest';
import { type Sandbox, startSandbox } from '../../sandbox/server';
import { rebuildApiClients } from '../services/clients';
import { ActionCreators, type AppAction } from '../shell/store/ActionCreators';
import { configure } from '../shell/store/Config';
import { DraftFlows } from '../shell/store/DraftFlows';
import { combineFlows, type Flow } from '../shell/store/flows';
import type { RootState } from '../shell/store/RootReducer';
import { StoreSelectors } from '../shell/store/StoreSelectors';
import { shownToast } from '../shell/store/ToastHelper';
import { Database } from '../storage/Database';
import { signInActions, startApp } from './startApp';
import type { testServer } from './testServer';

/**
 * Runs the flows of one or more features, with an empty database before each test. Their requests go to the sandbox
 * back end, or to a `testServer` whose replies the test defines. Timers run at normal speed. To run the whole app, use
 * `testDevice`.
 */
export function testFeature(flows: () => Flow, server?: ReturnType<typeof testServer>) {
  const sandbox = {} as Sandbox;
  const folder = mkdtempSync(join(tmpdir(), 'room-'));
  const serverErrors: string[] = [];
  let app: ReturnType<typeof startApp> | undefined;
  const currentApp = () => {
    if (!app) throw new Error('Only available inside a test');
    return app;
  };

  const feature = {
    sandbox,
    /** Temporary folder for the tests' files. */
    folder,
    /** The types of all actions since the test began. */
    actionTypes: [] as string[],
    /** Starts the app again, with an empty store but with the data in the database. */
    start: () => {
      app?.stop();
      app = startApp(
        combineFlows([DraftFlows, flows]),
        [ActionCreators.appSetOnline(true), ...(server ? signInActions('mateo') : [])],
        feature.actionTypes,
      );
    },
    store: () => currentApp().store,
    send: (...actions: AppAction[]) => currentApp().send(...actions),
    read: <Args extends unknown[], Value>(
      selector: (state: RootState, ...args: Args) => Value,
      ...args: Args
    ) => currentApp().read(selector, ...args),
    /** Returns the form of the draft with this request key; undefined if there is no draft. */
    draftOf: (requestKey: string) =>
      feature.read(StoreSelectors.getDraft, feature.read(StoreSelectors.getDraftKey, requestKey))
        ?.form,
    writeDraft: (requestKey: string, change: object) =>
      feature.send(
        ActionCreators.draftChange(feature.read(StoreSelectors.getDraftKey, requestKey), change),
      ),
    /** Returns a user of the sandbox back end by the id of the profile. */
    findSandboxUser: (id: number) => {
      const user = sandbox.state().users.find(({ Profile }) => Profile.Id === id);
      if (!user) throw new Error('Nobody');
      return user;
    },
    signIn: (id: number) => {
      const user = feature.findSandboxUser(id);
      const token = `token-${id}`;
      sandbox.state().accessTokens[token] = { user: id, external: false, expires: Infinity };
      feature.send(
        ActionCreators.userDataClear(),
        ActionCreators.authLoginSuccess(user.Profile.Email, token, '', 3600),
        ActionCreators.userGetProfileSuccess(user),
      );
    },
    toast: () => shownToast.get()?.message,
  };

  beforeAll(async () => {
    const log = (message: string) => void serverErrors.push(message);
    if (!server) Object.assign(sandbox, await startSandbox({ folder, log }));
  });
  beforeEach(async () => {
    await Database.closeDatabase();
    await Database.openDatabase();
    const base = server?.baseUrl;
    configure(
      server ? { leApi: base, plannerApi: base, storeApi: base } : { backend: sandbox.origin },
    );
    rebuildApiClients();
    if (!server) sandbox.reset();
    serverErrors.length = 0;
    shownToast.set(null);
    feature.start();
    feature.actionTypes.length = 0;
  });
  afterEach(() => {
    vi.useRealTimers();
    app?.stop();
    expect(serverErrors.filter((line) => line.includes('Wire format'))).toEqual([]);
  });
  afterAll(async () => {
    if (!server) await sandbox.close();
    rmSync(folder, { recursive: true });
  });
  return feature;
}
