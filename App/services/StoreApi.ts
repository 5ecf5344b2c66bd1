import { account, service } from './service';
import type { RoleKey, Token } from './who';

export function create(base: string) {
  const send = service(base);
  return {
    /** Returns a code for the result: new lessons, membership in a hub, or the reason why the QR code was refused. */
    scanQrCode: (scanned: string, token: Token, roleKey: RoleKey) =>
      send.value<number>('POST', '/api/purchase/qr', account(token, roleKey), scanned),
  };
}
