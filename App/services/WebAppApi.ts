import { join, path } from './address';
import type { RoleKey } from './who';

/** Returns the URLs of plans and hubs as PDF files. Download them with `fetchPrint`. */
export const create = (base: string) => ({
  printPdfUrl: (roleKey: RoleKey) => join(base, path`/${roleKey}/plan/app/print`),
  printHubUrl: (accountName: string, roleKey: RoleKey) =>
    join(base, path`/${accountName}/${roleKey}/app/hubprint`),
});
