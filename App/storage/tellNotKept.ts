import { EventLog } from '../shell/store/EventLog';
import { call, type Flow, Trouble } from '../shell/store/flows';
import { ToastHelper } from '../widgets/ToastHelper';
import { Database } from './Database';

const NOT_KEPT = ['Not saved', 'There may be no room left on this device.'] as const;

/** Drafts are saved without a word; whoever writes on in vain must hear of it. */
export function tellNotKept(error: unknown) {
  EventLog.logError(error);
  ToastHelper.showError(...NOT_KEPT);
}

/** What an attempt writes to the device is on its disk before the attempt goes on. */
export function* keep(write: () => void): Flow {
  try {
    write();
    yield* call(Database.flushed);
  } catch (error) {
    EventLog.logError(error);
    throw new Trouble(...NOT_KEPT);
  }
}
