/** Undefined, so that the user is never asked to update: browsers load new versions by themselves. */
export const buildNumber = (): number | undefined => undefined;
