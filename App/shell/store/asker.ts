import type { RoleKey, Token } from '../../services/who';
import { type Flow, select } from './flows';
import { StoreSelectors } from './StoreSelectors';

/** Who is signed in, and in which role: empty texts for nobody. */
export type Asker = { token: Token; roleKey: RoleKey; username: string; userId: number };

/** Read again before each request: the token may have been renewed, or somebody else may have taken over. */
export function* asker(): Flow<Asker> {
  const token = yield* select(StoreSelectors.getAuthAccessToken);
  const roleKey = (yield* select(StoreSelectors.getUserGroupExtId)) ?? '';
  const username = yield* select(StoreSelectors.getAuthUsername);
  const userId = (yield* select(StoreSelectors.getUserId)) ?? 0;
  return { token, roleKey, username, userId };
}
