import { join, path } from './address';
import type { RoleKey } from './who';

/** Where the flows fetch printed plans and hubs; this client sends nothing itself. */
export const create = (base: string) => ({
  printPdfUrl: (roleKey: RoleKey) => join(base, path`/${roleKey}/plan/app/print`),
  printHubUrl: (accountName: string, roleKey: RoleKey) =>
    join(base, path`/${accountName}/${roleKey}/app/hubprint`),
});
