export const spacePresses = (_role: string | undefined): object => ({});

export const arrowsMove: object = {};

export const arrowSteps = (_step: (x: number, y: number) => void): object => ({});
