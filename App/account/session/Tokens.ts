import type { LoginState } from '../LoginSlice';
import type { UserState } from '../UserSlice';

/** Tokens by username in lower case. They are saved in the device's secure storage, not with the rest of the state. */
export type Tokens = Record<string, { accessToken: string; refreshToken: string }>;
/** Key of the entry in the secure storage that holds the tokens of all accounts. */
export const TOKENS_KEY = 'tokens';

type AccountSlices = { login?: LoginState; user?: UserState };

const NO_TOKENS = { accessToken: '', refreshToken: '' };

/**
 * Separates the tokens from the rest of the state, because the tokens are saved in the secure storage, and the rest is
 * saved in the database.
 */
export function extractTokens<Stored extends AccountSlices>(state: Stored) {
  const { login, user } = state;
  const savedAccounts = user?.accounts.accounts ?? [];
  // The signed-in user must come last, to replace the saved account with the same username: its tokens may be older.
  const accounts = login?.user ? [...savedAccounts, login.user] : savedAccounts;
  const tokens: Tokens = Object.fromEntries(
    accounts.map(({ username, accessToken, refreshToken }) => [
      username,
      { accessToken, refreshToken },
    ]),
  );
  const slices: Stored = { ...state };
  if (login?.user) slices.login = { ...login, user: { ...login.user, ...NO_TOKENS } };
  if (user) {
    const accounts = savedAccounts.map((account) => ({ ...account, ...NO_TOKENS }));
    slices.user = { ...user, accounts: { ...user.accounts, accounts } };
  }
  return { slices, tokens };
}

/**
 * Puts the tokens back into the saved state. If the tokens are missing, the user is signed out. Saved accounts without
 * tokens stay in the list, but ask for the password again.
 */
export function restoreTokens<Stored extends AccountSlices>(
  slices: Stored,
  tokens: Tokens,
): Stored {
  const state: Stored = { ...slices };
  const { login, user } = slices;
  if (login?.user) {
    const userTokens = tokens[login.user.username];
    state.login = {
      ...login,
      user: userTokens?.accessToken ? { ...login.user, ...userTokens } : null,
    };
  }
  if (user) {
    const accounts = user.accounts.accounts.map((account) => ({
      ...account,
      ...(tokens[account.username] ?? NO_TOKENS),
    }));
    state.user = { ...user, accounts: { ...user.accounts, accounts } };
  }
  return state;
}
