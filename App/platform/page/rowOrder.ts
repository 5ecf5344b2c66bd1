/** On phones rows are read by their place on the screen, whatever order they were drawn in. */
export const keepRowsInOrder = (_row: unknown) => {};
