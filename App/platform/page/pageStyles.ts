// Styles that only browsers need (pageStyles.web.ts). On phones they are empty.

/** For a multi-line text field: its height grows with its text. */
export const autoHeightField: object = {};

/** For a long column with text fields: when a field grows, the browser doesn't lay out the whole column again. */
export const growingItemsColumn: object = {};

/** For an item of a long column: the browser doesn't render the item while it is off-screen. */
export const notRenderedOffScreen: object = {};

/** For a centred sentence: makes its lines equally long, so that the last line isn't a single word. */
export const balancedLines: object = {};
