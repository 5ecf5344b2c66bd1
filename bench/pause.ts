/** The app shows its logo this long on purpose, in ms. */
export const PAUSE = 1500;
