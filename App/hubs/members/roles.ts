/** What a member is in a hub. */
export const EDUCATOR = 2;
export const LEARNER = 3;
