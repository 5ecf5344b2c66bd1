import { clientName } from '../platform/device';
import { appendFile, type LocalFile } from '../platform/files/formFile';
import { AppConfig } from '../shell/store/Config';
import type { AccountMember, ProfileReply } from './accountRecords';
import { joinUrl, path } from './address';
import type { RoleKey, Token } from './credentials';
import { accountHeaders, createHttpClient, postForm } from './httpClient';
import {
  bearerHeader,
  REQUEST_TIMEOUT_MS,
  sendAuthorized,
  timeoutForBody,
  withTimeoutAndRetry,
} from './request';

const clientHeader = { 'X-Tiro-Client': clientName };

export function create(base: string) {
  const send = createHttpClient(base);
  return {
    /** Checks whether the server can be reached. Returns the lowest app versions that it accepts, as a JSON text. */
    hello: () => send<string>('GET', '/api/accounts/isserverready'),

    getUserRoles: (token: Token) =>
      send.record<ProfileReply>('GET', '/users/accts', { ...bearerHeader(token), ...clientHeader }),
    getNormalizedAccountName: (token: Token, accountName: string) =>
      createHttpClient(AppConfig.webAppApi)<string>(
        'GET',
        path`/account/getnormalizedaccountname?accountName=${accountName}`,
        { ...bearerHeader(token), ...clientHeader },
      ),
    updateLastActiveAccount: (token: Token, roleKey: RoleKey) =>
      send.record<ProfileReply>(
        'PUT',
        '/users/lastactive',
        { ...accountHeaders(token, roleKey), ...clientHeader },
        {},
      ),
    getUserFeatureTier: (token: Token, roleKey: RoleKey, feature: string) =>
      send.value<number>(
        'GET',
        path`/users/feature/${feature}/tier`,
        accountHeaders(token, roleKey),
      ),
    getAccountInfoByQrCode: (qrCodeText: string, token: Token) =>
      send.record<{ Id: number; Email: string }>(
        'POST',
        '/api/accounts/qr',
        bearerHeader(token),
        qrCodeText,
      ),

    register: (
      username: string,
      email: string,
      FirstName: string,
      LastName: string,
      password: string,
      confirmpassword: string,
      IPAddress: string,
      City: string,
      Region: string,
      CountryCode: string,
      DOB: string,
      ParentEmail: string,
      NeedParentalConsent: boolean,
      Newsletter: boolean,
    ) =>
      postForm(base, '/api/accounts/register', 'notice', {
        username,
        email,
        FirstName,
        LastName,
        password,
        confirmpassword,
        IPAddress,
        City,
        Region,
        CountryCode,
        ParentEmail,
        NeedParentalConsent,
        DOB,
        Newsletter,
      }),

    registerAnonymousToken: (pushToken: string, devicetype: number) =>
      send('POST', '/api/accounts/regtoken', {}, { devicetype, token: pushToken }),
    registerUserToken: (token: Token, pushToken: string, devicetype: number) =>
      send('POST', '/api/accounts/userregtoken', bearerHeader(token), {
        devicetype,
        token: pushToken,
      }),
    unregisterUserToken: (token: Token, pushToken: string, devicetype: number) =>
      send('POST', '/api/accounts/userUnregDeviceToken', bearerHeader(token), {
        devicetype,
        token: pushToken,
      }),

    changePassword: (
      token: Token,
      OldPassword: string,
      NewPassword: string,
      ConfirmPassword: string,
      roleKey: RoleKey,
    ) =>
      send.notice('POST', '/api/accounts/ChangePassword', accountHeaders(token, roleKey), {
        OldPassword,
        NewPassword,
        ConfirmPassword,
      }),
    resetPassword: (email: string) =>
      send.notice('POST', '/api/accounts/forgotpassword', {}, { email }),

    listUser: (token: Token, roleKey: RoleKey) =>
      send.list<AccountMember[]>('GET', '/api/accounts/child', accountHeaders(token, roleKey)),
    /** Returns the new member's `ChildId`. */
    inviteUser: (
      token: Token,
      Email: string,
      FirstName: string,
      LastName: string,
      roleKey: RoleKey,
    ) =>
      send.value<AccountMember['ChildId']>(
        'POST',
        '/api/accounts/child',
        accountHeaders(token, roleKey),
        {
          Email,
          FirstName,
          LastName,
        },
      ),
    deleteUser: (token: Token, Email: string, roleKey: RoleKey) =>
      send('PUT', '/api/accounts/child', accountHeaders(token, roleKey), { Email, Status: 2 }),
    inviteUserToPlan: (token: Token, Email: string, roleKey: RoleKey) =>
      send('POST', '/api/accounts/invite', accountHeaders(token, roleKey), { Email }),
    /**
     * Returns the invited user's id. Sends "FN" and "LN" as the user's name, because the server requires a name, but
     * the app doesn't ask for it.
     */
    inviteUserToHub: (
      Email: string,
      SessionId: number,
      HubUserType: number,
      NeedParentalConsent: boolean,
      ParentEmail: string,
      token: Token,
      roleKey: RoleKey,
    ) =>
      send.value<number>('POST', '/users/hub/invite', accountHeaders(token, roleKey), {
        Email,
        FirstName: 'FN',
        LastName: 'LN',
        Status: 0,
        SessionId,
        HubUserType,
        NeedParentalConsent,
        ParentEmail,
      }),

    /** Unlike the other methods of this client, this one throws if the request fails. */
    async uploadProfilePhoto(token: Token, photo: LocalFile, roleKey: RoleKey) {
      const body = new FormData();
      await appendFile(body, 'profile', photo);
      const headers = accountHeaders(token, roleKey);
      const uploadRequest = { method: 'POST', replyKind: 'done', headers, body } as const;
      const { ok, status, statusText, text } = await withTimeoutAndRetry(
        { timeoutMs: timeoutForBody(body, REQUEST_TIMEOUT_MS.default) },
        (signal) =>
          sendAuthorized(joinUrl(base, '/api/accounts/profilepic'), uploadRequest, signal),
      );
      if (!ok || status !== 200) throw new Error(`${status} ${statusText}: ${text}`);
      return text;
    },
  };
}
