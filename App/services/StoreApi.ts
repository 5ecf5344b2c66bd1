import type { RoleKey, Token } from './credentials';
import { accountHeaders, createHttpClient } from './httpClient';

export function create(base: string) {
  const send = createHttpClient(base);
  return {
    /** Returns a code for the result: new lessons, membership in a hub, or the reason why the QR code was refused. */
    scanQrCode: (scanned: string, token: Token, roleKey: RoleKey) =>
      send.value<number>('POST', '/api/purchase/qr', accountHeaders(token, roleKey), scanned),
  };
}
