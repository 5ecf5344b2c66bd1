import { ToastHelper } from '../../shell/store/ToastHelper';
import type { JobToast } from './handling';

const showToastByKind: Record<JobToast['kind'], (title: string, message?: string) => void> = {
  info: ToastHelper.showInfo,
  success: ToastHelper.showSuccess,
  warning: ToastHelper.showWarning,
  error: ToastHelper.showError,
};
/** Shows the toast at once. Only for requests that are not sent through the job queue. */
export const showJobToast = ({ kind, title, message }: JobToast) =>
  showToastByKind[kind](title, message);

const DEFAULT_NAME = 'an answer';
/** Returns the title in quotes, or `fallback` if there is no title. */
export const quotedTitle = (title: string | undefined, fallback: string) =>
  title ? `"${title}"` : fallback;

/** Returns a text such as '"Frogs", a plan, 12 answers'. */
function joinNames(names: string[]) {
  const answers = names.filter((name) => name === DEFAULT_NAME).length;
  const others = new Set(names.filter((name) => name !== DEFAULT_NAME));
  const counted = answers > 1 ? `${answers} answers` : DEFAULT_NAME;
  return [...others, ...(answers ? [counted] : [])].join(', ');
}

/**
 * Reports the results of one run through the job queue. The toast about the first record is shown at once. If jobs for
 * other records follow, a summary at the end of the run lists what was sent and what was refused.
 */
export function createRunReport() {
  /** The record of each topic: its name, and whether all of its jobs have succeeded. */
  const records = new Map<string, { name: string; isAccepted: boolean }>();
  return {
    addResult(toast: JobToast, topic: string, name = DEFAULT_NAME) {
      const isAccepted = toast.kind !== 'error';
      const previous = records.get(topic);
      // Keeps the name of the record when one of its files is sent after it. If the file is refused, shows the name of
      // the file instead.
      const shownName = isAccepted && previous ? previous.name : name;
      records.set(topic, {
        name: shownName,
        isAccepted: isAccepted && (previous?.isAccepted ?? true),
      });
      // After an error, doesn't show the success of another job for the same record, because that toast would hide the
      // error.
      if (records.size === 1 && (previous?.isAccepted !== false || !isAccepted))
        showJobToast(toast);
    },
    /** `isCutShort` is true if the connection was lost before all jobs were sent. */
    finish(isCutShort: boolean) {
      const all = [...records.values()];
      const [acceptedNames, refusedNames] = [true, false].map((isAccepted) =>
        joinNames(all.filter((record) => record.isAccepted === isAccepted).map(({ name }) => name)),
      );
      records.clear();
      if (all.length > 1 && refusedNames)
        ToastHelper.showError(
          'Not everything was accepted',
          `${acceptedNames && `Sent: ${acceptedNames}. `}Not accepted: ${refusedNames}. It stays on this device.`,
        );
      else if (all.length > 1) ToastHelper.showSuccess('All sent', acceptedNames);
      if (isCutShort) ToastHelper.showWarning('Error', 'Unable to sync, will try again later.');
    },
  };
}
