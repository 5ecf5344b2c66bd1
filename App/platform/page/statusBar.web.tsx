/** A browser's window has none. */
export const LightStatusBar = () => null;
