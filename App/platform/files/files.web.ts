// The app's files are in the browser's Cache API, which stores responses by their request. So each file is stored as
// the response to a request for its path. That request is never sent.
import { getExtFromName, getMimeTypeFromExt, KEPT, NO_FILE, pathInStore, STORE } from './fileNames';
import { type TransferOptions, transfer } from './transfer';

let opened: Promise<Cache> | undefined;
const store = () => {
  opened ??= caches.open(STORE);
  return opened;
};
const request = (path: string) => `/${STORE}/${encodeURI(path)}`;

export const isFull = (error: unknown, _size: number) => /quota/i.test(String(error));

export const addressOf = (path: string) => `file:///${STORE}/${encodeURI(path)}`;

async function put(path: string, body: BodyInit | null, type: string | null) {
  const known = getMimeTypeFromExt(getExtFromName(path));
  const headers = { 'Content-Type': type || known };
  await (await store()).put(request(path), new Response(body, { headers }));
}

export async function exists(address: string) {
  const path = pathInStore(address);
  return path !== undefined && (await (await store()).match(request(path))) !== undefined;
}

/** An address outside the app's folder is an object URL of this page, for a file that was just picked or recorded. */
export async function contentOf(address: string) {
  const path = pathInStore(address);
  const answer = path ? await (await store()).match(request(path)) : await fetch(address);
  if (!answer?.ok) throw new Error(NO_FILE);
  return answer.blob();
}

export async function fetchInto(path: string, address: string, options: TransferOptions) {
  const { body, type } = await transfer(address, options);
  await put(path, body, type);
}

export async function copyInto(path: string, source: string) {
  const content = await contentOf(source);
  // Otherwise the browser may delete the user's own files when the disk is nearly full.
  if (path.startsWith(KEPT)) void navigator.storage.persist();
  await put(path, content, content.type);
}

export const write = (path: string, content: Uint8Array<ArrayBuffer>) => put(path, content, null);

export async function remove(address: string) {
  const gone = await (await store()).delete(request(pathInStore(address) ?? ''));
  if (!gone) throw new Error(NO_FILE);
}

export async function pathsIn(folder: string) {
  const paths = (await (await store()).keys()).map(({ url }) => pathInStore(url) ?? '');
  return paths.filter((path) => path.startsWith(folder));
}

/** File types that a browser opens as a page. Scripts in them could then read the app's data. */
const PAGE = /html|^(?!image).*[/+]xml/;

async function objectUrl(address: string) {
  const content = await contentOf(address);
  const isPage = PAGE.test(content.type);
  return URL.createObjectURL(isPage ? content.slice(0, content.size, 'text/plain') : content);
}

/** Object URLs by the file's address. They are shared, because many lessons have the same cover and icons. */
const shared = new Map<string, { url: Promise<string>; users: number }>();

export async function showable(address: string) {
  const file = shared.get(address) ?? { url: objectUrl(address), users: 0 };
  shared.set(address, file);
  file.users += 1;
  const release = () => {
    file.users -= 1;
    if (file.users > 0) return;
    shared.delete(address);
    file.url.then(
      (url) => URL.revokeObjectURL(url),
      () => {},
    );
  };
  try {
    return { shown: await file.url, release };
  } catch (error) {
    release();
    throw error;
  }
}

/** Does nothing, because browsers have no photo library. The video stays in the app's own folder. */
export const saveVideoToCameraRoll = async (address: string) => address;
