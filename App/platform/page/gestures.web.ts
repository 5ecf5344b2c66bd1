// Styles that make the app handle drags itself. Without them, the browser scrolls or zooms the page instead.
export const touchActionPanY: object = { touchAction: 'pan-y' };
export const touchActionNone: object = { touchAction: 'none' };

/** Whether the device has a mouse or touchpad. */
export const canHover = globalThis.matchMedia?.('(hover: hover)').matches ?? true;

/** Call it at the end of a drag: the browser then also sends a click, which would press the control under the mouse. */
export function ignoreNextClick() {
  const stopClick = (event: MouseEvent) => event.stopPropagation();
  document.addEventListener('click', stopClick, { capture: true, once: true });
  setTimeout(() => document.removeEventListener('click', stopClick, { capture: true }), 50);
}

/** Empty, because browsers also scroll by themselves to show the text cursor. The field would then lose the focus. */
export const dragClosesKeyboard = {};
