// Styles that only a browser needs; phones do all this by themselves.

/** For a text field of several lines: it is as high as its text. */
export const growingField: object = {};

/** For a long column of things that grow: only the one that changes is laid out anew, not all of them with each key. */
export const longColumn: object = {};

/** For one of those things: as long as nobody sees it, it costs neither a drawing nor a look when a finger comes down. */
export const oneOfMany: object = {};

/** For a sentence in the middle of a page: its last line is no single word. */
export const evenLines: object = {};
