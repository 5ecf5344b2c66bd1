// The database's worker. A page loads this script as well, and takes from it what both need: SQLite is the largest part of
// the app, and comes only once.
import { serve } from './databaseFile';
import { loadSqlite } from './loadSqlite';

Object.assign(globalThis, {
  // Metro turns import.meta into this registry. Expo fills it in pages, but later, and not in workers.
  __ExpoImportMetaRegistry: { url: self.location.href },
  // Of the engine's ways to keep a file only the pool is used.
  sqlite3ApiConfig: { disable: { vfs: { opfs: true, 'opfs-vfs': true, 'opfs-wl': true } } },
});
if (!('document' in globalThis)) serve();
else if (window.early?.module) {
  const { module } = window.early;
  let loading: ReturnType<typeof loadSqlite> | undefined;
  const sqlite = () => {
    loading ??= module.then(loadSqlite);
    return loading;
  };
  window.early.sqlite = sqlite;
  // On a slow line there is time for it before the app's own scripts are here.
  const loadInTime = () => globalThis.requestIdleCallback?.(() => void sqlite().catch(() => {}));
  module.then(loadInTime, () => {});
}
