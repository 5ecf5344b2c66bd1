export const pressOnSpace = (_role: string | undefined): object => ({});

export const pressOnEnter: object = {};

export const moveFocusByArrows: object = {};

export const onArrowKeys = (_step: (x: number, y: number) => void): object => ({});
