/** Undefined, so that no update is demanded: the browser gets a new version from the server by itself. */
export const buildNumber = (): number | undefined => undefined;
