import { EventLog } from '../shell/store/EventLog';
import { ToastHelper } from '../widgets/ToastHelper';

/** Drafts are saved without a word; whoever writes on in vain must hear of it. */
export function tellNotKept(error: unknown) {
  EventLog.logError(error);
  ToastHelper.showError('Not saved', 'There may be no room left on this device.');
}
