// Styles for elements that handle drags themselves: sideways drags with `pan-y`, all drags with `none`. Without such a
// style, the browser would scroll or zoom the page instead.
export const touchActionPanY: object = { touchAction: 'pan-y' };
export const touchActionNone: object = { touchAction: 'none' };

/** Whether the device has a mouse or touchpad. */
export const canHover = globalThis.matchMedia?.('(hover: hover)').matches ?? true;

/** Call it at the end of a drag. Otherwise, the click event that follows would press the control under the mouse. */
export function ignoreNextClick() {
  const stopClick = (event: MouseEvent) => event.stopPropagation();
  document.addEventListener('click', stopClick, { capture: true, once: true });
  setTimeout(() => document.removeEventListener('click', stopClick, { capture: true }), 50);
}

/**
 * Empty, so that scrolling doesn't close the keyboard: browsers also scroll while the user is typing, to keep the text
 * cursor visible.
 */
export const dragClosesKeyboard = {};
