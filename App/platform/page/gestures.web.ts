// For elements that handle drags themselves: only sideways drags (`pan-y`), or all of them (`none`). Otherwise, the
// browser would scroll or zoom the page.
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
 * Empty, because browsers also scroll a page themselves, to show the text cursor. That would close the keyboard while
 * the user is typing.
 */
export const dragClosesKeyboard = {};
