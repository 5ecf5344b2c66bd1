import { ToastHelper } from '../../shell/store/ToastHelper';
import type { News } from './handling';

const SHOW: Record<News['kind'], (title: string, message?: string) => void> = {
  info: ToastHelper.showInfo,
  success: ToastHelper.showSuccess,
  warning: ToastHelper.showWarning,
  error: ToastHelper.showError,
};
/** For what is asked at once, beside the queue. */
export const show = ({ kind, title, message }: News) => SHOW[kind](title, message);

const ANSWER = 'an answer';
/** What people gave a title is known by it. */
export const titled = (title: string | undefined, otherwise: string) =>
  title ? `"${title}"` : otherwise;

/** '"Frogs", a plan, 12 answers' */
function list(names: string[]) {
  const answers = names.filter((name) => name === ANSWER).length;
  const others = new Set(names.filter((name) => name !== ANSWER));
  const counted = answers > 1 ? `${answers} answers` : ANSWER;
  return [...others, ...(answers ? [counted] : [])].join(', ');
}

/**
 * The one place that tells how the work went. The first thing that a run is over with is told at once, in its own
 * words; when more follows, a summary at the end says what was sent and what was not.
 */
export function tellingOf() {
  /** By topic: its name, and whether all went well. */
  const things = new Map<string, { name: string; isFine: boolean }>();
  return {
    tell(news: News, topic: string, name = ANSWER) {
      const isFine = news.kind !== 'error';
      const before = things.get(topic);
      // A part is named only when it went wrong.
      const known = isFine && before ? before.name : name;
      things.set(topic, { name: known, isFine: isFine && (before?.isFine ?? true) });
      // What went wrong with a part is not made good by the rest.
      if (things.size === 1 && (before?.isFine !== false || !isFine)) show(news);
    },
    /** `isCutShort`: the network is gone, and something is left. */
    end(isCutShort: boolean) {
      const all = [...things.values()];
      const [fine, bad] = [true, false].map((isFine) =>
        list(all.filter((thing) => thing.isFine === isFine).map(({ name }) => name)),
      );
      things.clear();
      if (all.length > 1 && bad)
        ToastHelper.showError(
          'Not everything was accepted',
          `${fine && `Sent: ${fine}. `}Not accepted: ${bad}. It stays on this device.`,
        );
      else if (all.length > 1) ToastHelper.showSuccess('All sent', fine);
      if (isCutShort) ToastHelper.showWarning('Error', 'Unable to sync, will try again later.');
    },
  };
}
