import type { RoleKey, Token } from './credentials';
import { accountHeaders, createHttpClient } from './httpClient';

export function create(base: string) {
  const send = createHttpClient(base);
  return {
    /** Returns a number that says what the QR code has unlocked (lessons or a hub), or why it was refused. */
    scanQrCode: (qrCodeText: string, token: Token, roleKey: RoleKey) =>
      send.value<number>('POST', '/api/purchase/qr', accountHeaders(token, roleKey), qrCodeText),
  };
}
