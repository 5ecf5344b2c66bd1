import type { LoginState } from '../LoginSlice';
import type { UserState } from '../UserSlice';

/** Per user name, in lower case. They lie in the device's secure store, never beside the stored slices. */
export type Tokens = Record<string, { accessToken: string; refreshToken: string }>;
/** The name of the one secret that holds them all. */
export const TOKENS = 'tokens';

type Accounts = { login?: LoginState; user?: UserState };

const NONE = { accessToken: '', refreshToken: '' };

/** Splits what is kept across launches into the part that may lie anywhere and the tokens. */
export function takeTokens<Stored extends Accounts>(stored: Stored) {
  const { login, user } = stored;
  const saved = user?.accounts.accounts ?? [];
  // The signed-in user comes last: its tokens are the newest.
  const owners = login?.user ? [...saved, login.user] : saved;
  const tokens: Tokens = Object.fromEntries(
    owners.map(({ username, accessToken, refreshToken }) => [
      username,
      { accessToken, refreshToken },
    ]),
  );
  const slices: Stored = { ...stored };
  if (login?.user) slices.login = { ...login, user: { ...login.user, ...NONE } };
  if (user) {
    const accounts = saved.map((account) => ({ ...account, ...NONE }));
    slices.user = { ...user, accounts: { ...user.accounts, accounts } };
  }
  return { slices, tokens };
}

/** The way back. Without its tokens a sign-in is over; a saved account stays and asks for its password. */
export function putTokens<Stored extends Accounts>(slices: Stored, tokens: Tokens): Stored {
  const stored: Stored = { ...slices };
  const { login, user } = slices;
  if (login?.user) {
    const own = tokens[login.user.username];
    stored.login = { ...login, user: own?.accessToken ? { ...login.user, ...own } : null };
  }
  if (user) {
    const accounts = user.accounts.accounts.map((account) => ({
      ...account,
      ...(tokens[account.username] ?? NONE),
    }));
    stored.user = { ...user, accounts: { ...user.accounts, accounts } };
  }
  return stored;
}
