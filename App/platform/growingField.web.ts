export const growingField: object = { fieldSizing: 'content' };
