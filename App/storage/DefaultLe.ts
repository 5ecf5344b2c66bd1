import type { Le } from './records';

export const TUTORIAL_ID = 522;

/** The lessons that come with the app, by id. */
export const DefaultLe: Record<number, Le> = {
  [TUTORIAL_ID]: { Id: TUTORIAL_ID, IsDefaultLE: true, SessionId: 0, HasSiteMap: true },
};

/** Puts the tutorial's media where downloaded media are found. */
export const copyAssets = () => {};
