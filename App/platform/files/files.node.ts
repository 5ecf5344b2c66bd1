// For tests: real files in a temporary folder.
import { existsSync, openAsBlob } from 'node:fs';
import { copyFile, mkdir, mkdtemp, readdir, rename, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { fileURLToPath, pathToFileURL } from 'node:url';
import { FILE_NOT_FOUND, FILE_STORE_NAME, partialPath, pathInFileStore } from './fileNames';
import type { DisplayUrl } from './files';
import { requestFile, type TransferOptions } from './transfer';

const root = join(await mkdtemp(join(tmpdir(), 'tiro-')), FILE_STORE_NAME);

function fileAt(address: string) {
  const path = pathInFileStore(address);
  if (path) return join(root, path);
  return address.startsWith('file:') ? fileURLToPath(address) : address;
}

export const isDiskFullError = (error: unknown, _size: number) => String(error).includes('ENOSPC');

export const addressOf = (path: string) => pathToFileURL(join(root, path)).href;

export const exists = async (address: string) => existsSync(fileAt(address));

export async function contentOf(address: string): Promise<Blob> {
  if (/^(?:blob|data):/.test(address)) return (await fetch(address)).blob();
  if (!(await exists(address))) throw new Error(FILE_NOT_FOUND);
  return openAsBlob(fileAt(address));
}

export async function downloadTo(path: string, address: string, options: TransferOptions) {
  const { body } = await requestFile(address, options);
  const file = join(root, path);
  await mkdir(dirname(file), { recursive: true });
  await writeFile(partialPath(file), body ?? '');
  await rename(partialPath(file), file);
}

export async function copyTo(path: string, source: string) {
  await mkdir(dirname(join(root, path)), { recursive: true });
  await copyFile(fileAt(source), join(root, path));
}

export async function write(path: string, content: Uint8Array<ArrayBuffer>) {
  await mkdir(dirname(join(root, path)), { recursive: true });
  await writeFile(join(root, path), content);
}

export const remove = (address: string) => rm(fileAt(address));
export async function listPaths(folder: string) {
  const names = await readdir(join(root, folder), { recursive: true }).catch(() => []);
  return names.filter((name) => name.includes('/')).map((name) => join(folder, name));
}
export const createDisplayUrl = async (address: string): Promise<DisplayUrl> => ({
  url: address,
  release() {},
});
export const saveVideoToCameraRoll = async (address: string) => address;
