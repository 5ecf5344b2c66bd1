import type { LoginState } from '../LoginSlice';
import type { UserState } from '../UserSlice';

/**
 * Tokens by username in lower case. They are saved in the device's secure storage, apart from the rest of the state.
 */
export type Tokens = Record<string, { accessToken: string; refreshToken: string }>;
/** Key of the entry in the secure storage that holds the tokens of all accounts. */
export const TOKENS_KEY = 'tokens';

type Accounts = { login?: LoginState; user?: UserState };

const NO_TOKENS = { accessToken: '', refreshToken: '' };

/** Removes the tokens from the state that is saved, and returns both. Only the tokens need the secure storage. */
export function extractTokens<Stored extends Accounts>(stored: Stored) {
  const { login, user } = stored;
  const saved = user?.accounts.accounts ?? [];
  // The signed-in user must come last, to overwrite the saved account of the same name: its tokens are newer.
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
 * Puts the tokens back into the saved state. If they are missing, the user is signed out; saved accounts stay in the
 * list, but need their password again.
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
