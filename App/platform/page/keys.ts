export const pressOnSpace = (_role: string | undefined): object => ({});

export const moveFocusByArrows: object = {};

export const moveWithArrowKeys = (_step: (x: number, y: number) => void): object => ({});
