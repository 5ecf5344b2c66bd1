// The database's worker. A page loads this script as well, and takes from it what both need: SQLite is the largest part of
// the app, and comes only once.
import { serve } from './databaseFile';
import { loadSqlite } from './loadSqlite';

if (!('document' in globalThis)) serve();
else if (window.early) window.early.loadSqlite = loadSqlite;
