import type { LoginState } from '../LoginSlice';
import type { UserState } from '../UserSlice';

/** Tokens by username in lower case. They are saved in the device's secure storage, not with the rest of the state. */
export type Tokens = Record<string, { accessToken: string; refreshToken: string }>;
/** Key of the entry in the secure storage that holds the tokens of all accounts. */
export const TOKENS_KEY = 'tokens';

type Accounts = { login?: LoginState; user?: UserState };

const NO_TOKENS = { accessToken: '', refreshToken: '' };

/**
 * Splits the state into slices without tokens, and the tokens: only the tokens are saved in the secure storage, the
 * slices in the database.
 */
export function extractTokens<Stored extends Accounts>(stored: Stored) {
  const { login, user } = stored;
  const saved = user?.accounts.accounts ?? [];
  // The signed-in user must come last, to replace the saved account with the same username: its tokens may be older.
  const accounts = login?.user ? [...saved, login.user] : saved;
  const tokens: Tokens = Object.fromEntries(
    accounts.map(({ username, accessToken, refreshToken }) => [
      username,
      { accessToken, refreshToken },
    ]),
  );
  const slices: Stored = { ...stored };
  if (login?.user) slices.login = { ...login, user: { ...login.user, ...NO_TOKENS } };
  if (user) {
    const accounts = saved.map((account) => ({ ...account, ...NO_TOKENS }));
    slices.user = { ...user, accounts: { ...user.accounts, accounts } };
  }
  return { slices, tokens };
}

/**
 * Puts the tokens back into the saved state. If the tokens are missing, the user is signed out. Saved accounts without
 * tokens stay in the list, but ask for the password again.
 */
export function restoreTokens<Stored extends Accounts>(slices: Stored, tokens: Tokens): Stored {
  const stored: Stored = { ...slices };
  const { login, user } = slices;
  if (login?.user) {
    const userTokens = tokens[login.user.username];
    stored.login = {
      ...login,
      user: userTokens?.accessToken ? { ...login.user, ...userTokens } : null,
    };
  }
  if (user) {
    const accounts = user.accounts.accounts.map((account) => ({
      ...account,
      ...(tokens[account.username] ?? NO_TOKENS),
    }));
    stored.user = { ...user, accounts: { ...user.accounts, accounts } };
  }
  return stored;
}
