export const growingField: object = { fieldSizing: 'content' };
export const longColumn: object = { display: 'block' };
