// The app's own file folder. Each file is in a subfolder of its own ("kept/5f0c/map.png"), so that names can't clash.
import { Directory, File, Paths } from 'expo-file-system';
import { Asset, requestPermissionsAsync } from 'expo-media-library';
import { Platform } from 'react-native';
import { isIos } from '../device';
import { ownModule } from '../ownModule';
import { FETCHED, NO_FILE, partOf, pathInStore, STORE } from './fileNames';
import type { TransferOptions } from './transfer';

/** The file package doesn't encode all characters, and Android would then reject names such as "map[1].pdf". */
const escaped = (path: string) => path.split('/').map(encodeURIComponent).join('/');

const inStore = (path: string) => new File(`${Paths.document.uri}/${STORE}/${escaped(path)}`);

function fileAt(address: string) {
  const path = pathInStore(address);
  if (path) return inStore(path);
  return new File(address.startsWith('/') ? `file://${address}` : address);
}

/** Enough for a photo. */
const LEAST = 10_000_000;
/**
 * Whether a file could not be written because the disk is full. `size` is that of the file, or 0 if unknown. On Android
 * the error message says so, always in English. On iOS it is translated or missing, so the free space is checked
 * instead.
 */
export const isFull = (error: unknown, size: number) =>
  isIos
    ? Paths.availableDiskSpace < Math.max(size, LEAST)
    : /ENOSPC|No space left on device/.test(String(error));

export const addressOf = (path: string) => inStore(path).uri;

export const exists = async (address: string) => fileAt(address).exists;

/** The returned blob's `type` may be empty. Throws if the file doesn't exist. */
export async function contentOf(address: string): Promise<Blob> {
  const file = fileAt(address);
  if (!file.exists) throw new Error(NO_FILE);
  return file;
}

const LARGEST_PAGE = 500_000;
/**
 * Whether the download is a web page instead of the file: a school's web filter or the sign-in page of a Wi-Fi network
 * may reply in place of the server. The download reports no content type, so the file's beginning is checked.
 */
async function isPage(file: File) {
  if (file.size > LARGEST_PAGE) return false;
  const start = String.fromCharCode(...(await file.bytes()).slice(0, 100));
  return /^\s*<(?:!doctype html|html)/i.test(start);
}

/** Downloads a file. If that fails, no partial file is left. */
export async function fetchInto(path: string, address: string, options: TransferOptions) {
  const { signal, onProgress } = options;
  const arriving = inStore(partOf(path));
  arriving.parentDirectory.create({ intermediates: true, idempotent: true });
  // Downloaded lessons would fill up the user's cloud storage.
  if (isIos) ownModule?.leaveOutOfBackup(new Directory(Paths.document, STORE, FETCHED).uri);
  try {
    await File.downloadFileAsync(address, arriving, {
      idempotent: true,
      signal,
      onProgress: ({ bytesWritten, totalBytes }) => onProgress(bytesWritten, totalBytes),
    });
    if (await isPage(arriving)) throw options.refusal(200);
    await arriving.move(inStore(path), { overwrite: true });
  } catch (error) {
    if (arriving.exists) arriving.delete();
    const status = /status:? (\d{3})/.exec(String(error))?.[1];
    throw status ? options.refusal(Number(status)) : error;
  }
}

export async function copyInto(path: string, source: string) {
  const copy = inStore(path);
  copy.parentDirectory.create({ intermediates: true, idempotent: true });
  await fileAt(source).copy(copy, { overwrite: true });
}

export async function write(path: string, content: Uint8Array<ArrayBuffer>) {
  const file = inStore(path);
  file.create({ intermediates: true, overwrite: true });
  await file.write(content);
}

/** Deletes the file and its subfolder. Throws if the file doesn't exist. */
export async function remove(address: string) {
  const file = fileAt(address);
  file.delete();
  if (pathInStore(address)) new Directory(file.parentDirectory).delete();
}

export async function pathsIn(folder: string) {
  const parent = new Directory(Paths.document, STORE, folder);
  const entries = parent.exists ? parent.list() : [];
  return entries.flatMap((entry) =>
    entry instanceof Directory ? entry.list().map(({ uri }) => pathInStore(uri) ?? '') : [],
  );
}

/** Returns a URL that an image, player, link or frame can show. Call `release` when it is no longer shown. */
export async function showable(address: string) {
  return { shown: fileAt(address).uri, release() {} };
}

/** API level from which on Android lets every app add files to the photo library. */
const ANDROID_11 = 30;

/** Asks for the permission if necessary, and throws if it is refused. */
export async function saveVideoToCameraRoll(address: string) {
  const isAsked = isIos || Number(Platform.Version) < ANDROID_11;
  if (isAsked && !(await requestPermissionsAsync(true)).granted)
    throw new Error('Tiro may not save to the photo library');
  return (await Asset.create(fileAt(address).uri)).getUri();
}
