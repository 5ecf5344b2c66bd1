export const spacePresses = (_role: string | undefined): object => ({});

export const arrowsMove: object = {};
