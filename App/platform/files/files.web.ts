// The app's files are in the browser's Cache API, which stores responses by their request. So each file is stored as
// the response to a request for its path. That request is never sent.
import {
  FILE_NOT_FOUND,
  FILE_STORE_NAME,
  getExtFromName,
  getMimeTypeFromExt,
  IMPORTED_FOLDER,
  pathInFileStore,
} from './fileNames';
import type { DisplayUrl } from './files';
import { requestFile, type TransferOptions } from './transfer';

let opening: Promise<Cache> | undefined;
const openCache = () => {
  opening ??= caches.open(FILE_STORE_NAME);
  return opening;
};
const requestUrl = (path: string) => `/${FILE_STORE_NAME}/${encodeURI(path)}`;

export const isDiskFullError = (error: unknown, _size: number) => /quota/i.test(String(error));

export const addressOf = (path: string) => `file:///${FILE_STORE_NAME}/${encodeURI(path)}`;

async function put(path: string, body: BodyInit | null, type: string | null) {
  const typeByName = getMimeTypeFromExt(getExtFromName(path));
  const headers = { 'Content-Type': type || typeByName };
  await (await openCache()).put(requestUrl(path), new Response(body, { headers }));
}

export async function exists(address: string) {
  const path = pathInFileStore(address);
  return path !== undefined && (await (await openCache()).match(requestUrl(path))) !== undefined;
}

/** An address outside the app's folder is an object URL of this page, for a file that was just picked or recorded. */
export async function contentOf(address: string) {
  const path = pathInFileStore(address);
  const response = path ? await (await openCache()).match(requestUrl(path)) : await fetch(address);
  if (!response?.ok) throw new Error(FILE_NOT_FOUND);
  return response.blob();
}

export async function downloadTo(path: string, address: string, options: TransferOptions) {
  const { body, type } = await requestFile(address, options);
  await put(path, body, type);
}

export async function copyTo(path: string, source: string) {
  const content = await contentOf(source);
  // Otherwise the browser may delete the user's own files when the disk is nearly full.
  if (path.startsWith(IMPORTED_FOLDER)) void navigator.storage.persist();
  await put(path, content, content.type);
}

export const write = (path: string, content: Uint8Array<ArrayBuffer>) => put(path, content, null);

export async function remove(address: string) {
  const isDeleted = await (await openCache()).delete(requestUrl(pathInFileStore(address) ?? ''));
  if (!isDeleted) throw new Error(FILE_NOT_FOUND);
}

export async function pathsIn(folder: string) {
  const paths = (await (await openCache()).keys()).map(({ url }) => pathInFileStore(url) ?? '');
  return paths.filter((path) => path.startsWith(folder));
}

/** File types that a browser opens as a page. Scripts in them could then read the app's data. */
const PAGE_TYPES = /html|^(?!image).*[/+]xml/;

async function objectUrl(address: string) {
  const content = await contentOf(address);
  const isWebPage = PAGE_TYPES.test(content.type);
  return URL.createObjectURL(isWebPage ? content.slice(0, content.size, 'text/plain') : content);
}

/** Object URLs by the file's address. They are shared, because many lessons have the same cover and icons. */
const objectUrls = new Map<string, { url: Promise<string>; users: number }>();

export async function createDisplayUrl(address: string): Promise<DisplayUrl> {
  const file = objectUrls.get(address) ?? { url: objectUrl(address), users: 0 };
  objectUrls.set(address, file);
  file.users += 1;
  const release = () => {
    file.users -= 1;
    if (file.users > 0) return;
    objectUrls.delete(address);
    file.url.then(
      (url) => URL.revokeObjectURL(url),
      () => {},
    );
  };
  try {
    return { url: await file.url, release };
  } catch (error) {
    release();
    throw error;
  }
}

/** Does nothing, because browsers have no photo library. The video stays in the app's own folder. */
export const saveVideoToCameraRoll = async (address: string) => address;
