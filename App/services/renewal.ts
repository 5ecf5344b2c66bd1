type Renew = (expiredToken: string) => Promise<string | null | undefined>;

let renew: Renew = () => Promise.resolve(null);

/** Sets the function that renews access tokens. Before this call, requests with an expired token fail. */
export const setTokenRenewal = (renewFunction: Renew): void => {
  renew = renewFunction;
};

/**
 * Call it when the server replies with status 401, and repeat the request once with the returned token. If this returns
 * null, there is no new token, and the request has failed. If this returns undefined, the renewal got no reply or a
 * server error, and the session may still be valid.
 */
export const renewToken: Renew = (expiredToken) => renew(expiredToken);
