/** Only needed in a browser: on phones, screen readers follow the position on the screen. */
export const keepRowsInOrder = (_row: unknown) => {};
