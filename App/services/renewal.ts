type Renew = (expiredToken: string) => Promise<string | null>;

let renew: Renew = () => Promise.resolve(null);

/** The sign-in flows say how; until then nothing is renewed. */
export const setRenewal = (how: Renew): void => {
  renew = how;
};

/**
 * The access token that takes the place of one that a service has answered with 401, or null: then the refusal stands.
 * Ask once for each request and repeat it once, with the new token.
 */
export const renewedToken: Renew = (expiredToken) => renew(expiredToken);
