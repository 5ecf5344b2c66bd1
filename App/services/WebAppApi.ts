import { joinUrl, path } from './address';
import type { RoleKey } from './credentials';

/** Creates the URLs under which the website returns plans and hubs as PDF files. Download them with `downloadPdf`. */
export const create = (base: string) => ({
  printPdfUrl: (roleKey: RoleKey) => joinUrl(base, path`/${roleKey}/plan/app/print`),
  printHubUrl: (accountName: string, roleKey: RoleKey) =>
    joinUrl(base, path`/${accountName}/${roleKey}/app/hubprint`),
});
