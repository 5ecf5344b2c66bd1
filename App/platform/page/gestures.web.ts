/** Styles that tell the browser which movements of a finger it leaves to us. */
export const sidewaysOnly: object = { touchAction: 'pan-y' };
export const allWays: object = { touchAction: 'none' };

/** Somebody can point at a thing without pressing it. */
export const canHover = globalThis.matchMedia?.('(hover: hover)').matches ?? true;

/** The end of a drag with the mouse is a click as well: whatever lies under it must not take it for a press. */
export function ignoreNextClick() {
  const swallow = (event: MouseEvent) => event.stopPropagation();
  document.addEventListener('click', swallow, { capture: true, once: true });
  setTimeout(() => document.removeEventListener('click', swallow, { capture: true }), 50);
}

/** A browser moves the page by itself to show the cursor. Taken for a pull, that would take the cursor away. */
export const dragClosesKeyboard = {};
