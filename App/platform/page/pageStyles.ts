// Styles for the browser (pageStyles.web.ts). On phones they are empty, because phones do all this by themselves.

/** For a multi-line text field: its height grows with its text. */
export const autoHeightField: object = {};

/** For a long column with text fields: when one grows, the browser doesn't lay out the whole column again. */
export const columnOfGrowingItems: object = {};

/** For an item of such a column: the browser skips its rendering while it is off-screen. */
export const skippedOffScreen: object = {};

/** For a centred sentence: makes its lines equally long, so that the last line isn't a single word. */
export const balancedLines: object = {};
