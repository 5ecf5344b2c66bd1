/** The app shows its logo for at least this time. The benchmarks subtract it from the measured times. */
export const MIN_LOGO_MS = 1500;
