import type { RoleKey, Token } from '../../services/credentials';
import { type Flow, select } from './flows';
import { StoreSelectors } from './StoreSelectors';

/** If no user is signed in, the texts are empty and `userId` is 0. */
export type CurrentUser = { token: Token; roleKey: RoleKey; username: string; userId: number };

/**
 * Returns the current user's credentials and ids. Call this again before each request, because the token may have been
 * renewed, or another user may have signed in.
 */
export function* currentUser(): Flow<CurrentUser> {
  const token = yield* select(StoreSelectors.getAuthAccessToken);
  const roleKey = (yield* select(StoreSelectors.getUserGroupExtId)) ?? '';
  const username = yield* select(StoreSelectors.getAuthUsername);
  const userId = (yield* select(StoreSelectors.getUserId)) ?? 0;
  return { token, roleKey, username, userId };
}
