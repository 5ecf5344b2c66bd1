/** For a text field of several lines: it is as high as its text. On phones all are. */
export const growingField: object = {};
