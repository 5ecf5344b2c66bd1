export const lockPortrait = async (_locked: boolean) => {};
export const lockLandscape = async () => {};
