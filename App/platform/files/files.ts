// The app's folder of files: each in a folder of its own, named by its path ("kept/5f0c/map.png").
import { Directory, File, Paths } from 'expo-file-system';
import { Asset, requestPermissionsAsync } from 'expo-media-library';
import { Platform } from 'react-native';
import { isIos } from '../device';
import { ownModule } from '../ownModule';
import { FETCHED, NO_FILE, partOf, pathInStore, STORE } from './fileNames';
import type { TransferOptions } from './transfer';

/** Letter by letter: the package leaves some signs as they are, and Android then refuses the address ("map[1].pdf"). */
const escaped = (path: string) => path.split('/').map(encodeURIComponent).join('/');

const inStore = (path: string) => new File(`${Paths.document.uri}/${STORE}/${escaped(path)}`);

function fileAt(address: string) {
  const path = pathInStore(address);
  if (path) return inStore(path);
  return new File(address.startsWith('/') ? `file://${address}` : address);
}

/** What a photo takes. */
const LEAST = 10_000_000;
/**
 * Whether a file of this size (0 when nobody knows it) could not be written for want of room. Android gives the system's
 * code, or its words for it, which are never translated. An iPhone tells it in the user's language, or not at all.
 */
export const isFull = (error: unknown, size: number) =>
  isIos
    ? Paths.availableDiskSpace < Math.max(size, LEAST)
    : /ENOSPC|No space left on device/.test(String(error));

export const addressOf = (path: string) => inStore(path).uri;

export const exists = async (address: string) => fileAt(address).exists;

/** Its size and, where it is known, its type. Fails when there is no such file. */
export async function contentOf(address: string): Promise<Blob> {
  const file = fileAt(address);
  if (!file.exists) throw new Error(NO_FILE);
  return file;
}

const LARGEST_PAGE = 500_000;
/** A school's filter, or a network's sign-in page, answers as if it were the file; of what type, nobody tells. */
async function isPage(file: File) {
  if (file.size > LARGEST_PAGE) return false;
  const start = String.fromCharCode(...(await file.bytes()).slice(0, 100));
  return /^\s*<(?:!doctype html|html)/i.test(start);
}

/** Stores what is at a remote address, whole or not at all. */
export async function fetchInto(path: string, address: string, options: TransferOptions) {
  const { signal, onProgress } = options;
  const arriving = inStore(partOf(path));
  arriving.parentDirectory.create({ intermediates: true, idempotent: true });
  // Whole lessons would fill a person's cloud.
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

/** Stores a copy of a file of this device. */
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

/** Fails when there is no such file. */
export async function remove(address: string) {
  const file = fileAt(address);
  file.delete();
  if (pathInStore(address)) new Directory(file.parentDirectory).delete();
}

/** The paths of all that lies in one of its folders. */
export async function pathsIn(folder: string) {
  const parent = new Directory(Paths.document, STORE, folder);
  const entries = parent.exists ? parent.list() : [];
  return entries.flatMap((entry) =>
    entry instanceof Directory ? entry.list().map(({ uri }) => pathInStore(uri) ?? '') : [],
  );
}

/** An address that a picture, player, link or frame can show; `release` it when it is no longer shown. */
export async function showable(address: string) {
  return { shown: fileAt(address).uri, release() {} };
}

/** From then on it lets each app add to the library. */
const ANDROID_11 = 30;

/** Into the phone's own photo library, where the user finds it again without the app. */
export async function saveVideoToCameraRoll(address: string) {
  const isAsked = isIos || Number(Platform.Version) < ANDROID_11;
  if (isAsked && !(await requestPermissionsAsync(true)).granted)
    throw new Error('Tiro may not save to the photo library');
  return (await Asset.create(fileAt(address).uri)).getUri();
}
