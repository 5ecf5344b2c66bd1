// The app's own file folder. Each file is in a subfolder of its own ("kept/5f0c/map.png"), so that names can't clash.
import { Directory, File, Paths } from 'expo-file-system';
import { Asset, requestPermissionsAsync } from 'expo-media-library';
import { Platform } from 'react-native';
import { isIos } from '../device';
import { nativeModule } from '../nativeModule';
import {
  DOWNLOADS_FOLDER,
  FILE_NOT_FOUND,
  FILE_STORE_NAME,
  partialPath,
  pathInFileStore,
} from './fileNames';
import type { TransferOptions } from './transfer';

/** `File` doesn't percent-encode all characters, and Android would then reject names such as "map[1].pdf". */
const encodePath = (path: string) => path.split('/').map(encodeURIComponent).join('/');

const fileInStore = (path: string) =>
  new File(`${Paths.document.uri}/${FILE_STORE_NAME}/${encodePath(path)}`);

function fileAt(address: string) {
  const path = pathInFileStore(address);
  if (path) return fileInStore(path);
  return new File(address.startsWith('/') ? `file://${address}` : address);
}

/** If less space is free, `isDiskFullError` regards the disk as full, because a photo may need this much. */
const MIN_FREE_BYTES = 10_000_000;
/**
 * Whether a file could not be written because the disk is full. `size` is the file's size in bytes, or 0 if unknown. On
 * Android, the error message says so, always in English. On iOS the message may be translated or missing, so this
 * checks the free space instead.
 */
export const isDiskFullError = (error: unknown, size: number) =>
  isIos
    ? Paths.availableDiskSpace < Math.max(size, MIN_FREE_BYTES)
    : /ENOSPC|No space left on device/.test(String(error));

export const addressOf = (path: string) => fileInStore(path).uri;

export const exists = async (address: string) => fileAt(address).exists;

/** The returned blob's `type` may be empty. Throws if the file doesn't exist. */
export async function contentOf(address: string): Promise<Blob> {
  const file = fileAt(address);
  if (!file.exists) throw new Error(FILE_NOT_FOUND);
  return file;
}

const MAX_WEB_PAGE_BYTES = 500_000;
/**
 * Whether a web page was downloaded instead of the file: a school's web filter or the sign-in page of a Wi-Fi network
 * may reply in place of the server. Checks the beginning of the file, because the download reports no content type.
 */
async function isWebPage(file: File) {
  if (file.size > MAX_WEB_PAGE_BYTES) return false;
  const start = String.fromCharCode(...(await file.bytes()).slice(0, 100));
  return /^\s*<(?:!doctype html|html)/i.test(start);
}

/** Downloads a file. If that fails, no partial file is left. */
export async function downloadTo(path: string, address: string, options: TransferOptions) {
  const { signal, onProgress } = options;
  const partialFile = fileInStore(partialPath(path));
  partialFile.parentDirectory.create({ intermediates: true, idempotent: true });
  // Excludes downloads from backups, because they would fill up the user's cloud storage.
  if (isIos)
    nativeModule?.leaveOutOfBackup(
      new Directory(Paths.document, FILE_STORE_NAME, DOWNLOADS_FOLDER).uri,
    );
  try {
    await File.downloadFileAsync(address, partialFile, {
      idempotent: true,
      signal,
      onProgress: ({ bytesWritten, totalBytes }) => onProgress(bytesWritten, totalBytes),
    });
    if (await isWebPage(partialFile)) throw options.errorForStatus(200);
    await partialFile.move(fileInStore(path), { overwrite: true });
  } catch (error) {
    if (partialFile.exists) partialFile.delete();
    const status = /status:? (\d{3})/.exec(String(error))?.[1];
    throw status ? options.errorForStatus(Number(status)) : error;
  }
}

export async function copyTo(path: string, source: string) {
  const copy = fileInStore(path);
  copy.parentDirectory.create({ intermediates: true, idempotent: true });
  await fileAt(source).copy(copy, { overwrite: true });
}

export async function write(path: string, content: Uint8Array<ArrayBuffer>) {
  const file = fileInStore(path);
  file.create({ intermediates: true, overwrite: true });
  await file.write(content);
}

/** Deletes the file and its subfolder. Throws if the file doesn't exist. */
export async function remove(address: string) {
  const file = fileAt(address);
  file.delete();
  if (pathInFileStore(address)) new Directory(file.parentDirectory).delete();
}

export async function listPaths(folder: string) {
  const parent = new Directory(Paths.document, FILE_STORE_NAME, folder);
  const entries = parent.exists ? parent.list() : [];
  return entries.flatMap((entry) =>
    entry instanceof Directory ? entry.list().map(({ uri }) => pathInFileStore(uri) ?? '') : [],
  );
}

/** A URL that an image, player, link or frame can show. Call `release` when it is no longer shown. */
export type DisplayUrl = { url: string; release: () => void };

export async function createDisplayUrl(address: string): Promise<DisplayUrl> {
  return { url: fileAt(address).uri, release() {} };
}

/** From this API level on, an Android app needs no permission to add files to the photo library. */
const ANDROID_11_API_LEVEL = 30;

/**
 * Adds a video to the phone's photo library, and returns its address there. Asks the user for permission if necessary,
 * and throws if the user refuses it.
 */
export async function saveVideoToCameraRoll(address: string) {
  const needsPermission = isIos || Number(Platform.Version) < ANDROID_11_API_LEVEL;
  if (needsPermission && !(await requestPermissionsAsync(true)).granted)
    throw new Error('Tiro may not save to the photo library');
  return (await Asset.create(fileAt(address).uri)).getUri();
}
