import type { BackSteps } from './backButton';

// The browser's back button leaves the app if the browser's history has no further entry for it. So the history gets
// one entry for each step that the user can go back within the app.

/** Returns the number of a history entry. Entry 0 is the page as it was first opened. */
const placeOf = (state: unknown) =>
  typeof state === 'object' && state && 'place' in state ? Number(state.place) : undefined;
const currentPlace = () => placeOf(window.history.state) ?? 0;

export function listenToBackButton({ take, count, listen }: BackSteps): () => void {
  let place = currentPlace();
  /** True while this code goes back in the history, to remove the entries of pages that were closed. */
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
      // The browser has added an entry without a number, because the part after "#" in the URL was changed by a link.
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

  // Changes that directly follow each other, like a reset and a new page, are handled together.
  function plan() {
    if (!isPlanned) queueMicrotask(settle);
    isPlanned = true;
  }

  // Otherwise the browser would go back when the user swipes sideways.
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
