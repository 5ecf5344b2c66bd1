// Phones settle by themselves who takes a movement; see the browser's file.
export const sidewaysOnly: object = {};
export const allWays: object = {};
export function ignoreNextClick() {}

/** For a page with fields: pulling it puts the keyboard away. */
export const dragClosesKeyboard = { keyboardDismissMode: 'on-drag' } as const;

/** On phones nobody can point at a thing without pressing it. */
export const canHover = false;
