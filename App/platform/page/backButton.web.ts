import type { BackSteps } from './backButton';

// The browser's back button leaves the app unless the browser's history contains earlier entries of the app. So this
// code adds one entry for each step that the user can go back within the app.

/** Returns the number that this code has given a history entry, if any. The app's first entry has the number 0. */
const entryNumberOf = (state: unknown) =>
  typeof state === 'object' && state && 'place' in state ? Number(state.place) : undefined;
const currentEntryNumber = () => entryNumberOf(window.history.state) ?? 0;

export function listenToBackButton({ goBack, countBackSteps, listen }: BackSteps): () => void {
  let entryNumber = currentEntryNumber();
  /** True while this code goes back in the history, to remove the entries of pages that were closed. */
  let isRemovingEntries = false;
  let isUpdatePlanned = false;

  function updateHistory() {
    isUpdatePlanned = false;
    if (isRemovingEntries) return;
    const stepCount = countBackSteps();
    while (entryNumber < stepCount) {
      entryNumber += 1;
      window.history.pushState({ place: entryNumber }, '');
    }
    if (entryNumber > stepCount) {
      isRemovingEntries = true;
      window.history.go(stepCount - entryNumber);
    }
  }

  function onPopState() {
    const newEntryNumber = entryNumberOf(window.history.state);
    if (newEntryNumber === undefined) {
      // The browser has added this entry itself, because the user has followed a link that changes the URL after "#".
      entryNumber += 1;
      window.history.replaceState({ place: entryNumber }, '');
    } else {
      const backPresses = isRemovingEntries ? 0 : entryNumber - newEntryNumber;
      isRemovingEntries = false;
      entryNumber = newEntryNumber;
      for (let i = 0; i < backPresses && countBackSteps() > newEntryNumber; i += 1) goBack();
    }
    planUpdate();
  }

  // Updates the history only once if several pages are closed or opened at the same time.
  function planUpdate() {
    if (!isUpdatePlanned) queueMicrotask(updateHistory);
    isUpdatePlanned = true;
  }

  // Keeps the browser from going back when the user swipes sideways.
  document.documentElement.style.overscrollBehaviorX = 'none';
  window.history.replaceState({ place: entryNumber }, '');
  window.addEventListener('popstate', onPopState);
  const stopListening = listen(planUpdate);
  planUpdate();
  return () => {
    window.removeEventListener('popstate', onPopState);
    stopListening();
  };
}
