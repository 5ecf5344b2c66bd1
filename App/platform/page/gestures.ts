// Only needed in a browser: on phones, the system decides which view handles a gesture.
export const touchActionPanY: object = {};
export const touchActionNone: object = {};
export function ignoreNextClick() {}

/** Props for a scrollable page with text fields: scrolling closes the keyboard. */
export const dragClosesKeyboard = { keyboardDismissMode: 'on-drag' } as const;

export const canHover = false;
