import { account, service } from './service';
import type { RoleKey, Token } from './who';

export function create(base: string) {
  const send = service(base);
  return {
    /** Answers a code that says what the scan gave: lessons, a place in a hub, or why not. */
    scanQrCode: (scanned: string, token: Token, roleKey: RoleKey) =>
      send.word<number>('POST', '/api/purchase/qr', account(token, roleKey), scanned),
  };
}
