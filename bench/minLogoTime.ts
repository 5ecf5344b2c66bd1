/** Minimum time for which the app shows its logo, in ms. It is subtracted from the measured times. */
export const MIN_LOGO_MS = 1500;
