export const lockPortrait = async (_locked: boolean) => {};
