/** The page is always as new as the server that it came from. */
export const buildNumber = (): number | undefined => undefined;
