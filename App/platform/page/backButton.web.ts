import type { BackSteps } from './backButton';

// The browser's back button: each step that it can take inside the app has its own entry in the history, since the
// browser leaves the page without asking when there is none.

/** Entries are numbered from 0, which is the page as it was opened. */
const placeOf = (state: unknown) =>
  typeof state === 'object' && state && 'place' in state ? Number(state.place) : undefined;
const currentPlace = () => placeOf(window.history.state) ?? 0;

export function listenToBackButton({ take, count, listen }: BackSteps): () => void {
  let place = currentPlace();
  /** On the way back by our own doing. */
  let isLeaving = false;
  let isPlanned = false;

  function settle() {
    isPlanned = false;
    if (isLeaving) return;
    const steps = count();
    while (place < steps) {
      place += 1;
      window.history.pushState({ place }, '');
    }
    if (place > steps) {
      isLeaving = true;
      window.history.go(steps - place);
    }
  }

  function moved() {
    const arrived = placeOf(window.history.state);
    if (arrived === undefined) {
      // A link was put into the address: that is a further entry.
      place += 1;
      window.history.replaceState({ place }, '');
    } else {
      const presses = isLeaving ? 0 : place - arrived;
      isLeaving = false;
      place = arrived;
      for (let i = 0; i < presses && count() > arrived; i += 1) take();
    }
    plan();
  }

  // What happens in one go, like a reset and a new page, counts as one change; dialogs close with the next drawing.
  function plan() {
    if (!isPlanned) queueMicrotask(settle);
    isPlanned = true;
  }

  // Else the browser takes a swipe for a step back.
  document.documentElement.style.overscrollBehaviorX = 'none';
  window.history.replaceState({ place }, '');
  window.addEventListener('popstate', moved);
  const stop = listen(plan);
  plan();
  return () => {
    window.removeEventListener('popstate', moved);
    stop();
  };
}
