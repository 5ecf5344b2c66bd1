import { AFTER_FIRST_UNLOCK, deleteItemAsync, getItemAsync, setItemAsync } from 'expo-secure-store';

/**
 * In characters. An entry of the secure store can have 2048 bytes, and the texts are ASCII (JSON with tokens), so each
 * character has one byte.
 */
const PIECE_LENGTH = 2000;

/**
 * `AFTER_FIRST_UNLOCK` allows writing while the phone is locked. A push message may start the app then, and the app may
 * have to save a renewed token.
 */
const setEntry = (name: string, text: string) =>
  setItemAsync(name, text, { keychainAccessible: AFTER_FIRST_UNLOCK });

/**
 * Reads which pieces a text consists of. The entry `name` contains this as "version:count". It is written after the new
 * pieces, so that the old text stays complete if the app is killed while writing them.
 */
async function readPieceInfo(name: string) {
  const [version = 0, count = 0] = ((await getItemAsync(name)) ?? '').split(':').map(Number);
  return { version, count };
}
const pieceName = (name: string, version: number, index: number) => `${name}.${version}.${index}`;

async function removePieces(name: string, { version, count }: { version: number; count: number }) {
  for (let i = 0; i < count; i++) await deleteItemAsync(pieceName(name, version, i));
}

/** Returns null if no text is stored under this name, or if one of its pieces is missing. */
export async function readSecret(name: string): Promise<string | null> {
  const { version, count } = await readPieceInfo(name);
  let text = '';
  for (let i = 0; i < count; i++) {
    const piece = await getItemAsync(pieceName(name, version, i));
    if (piece === null) return null;
    text += piece;
  }
  return count ? text : null;
}

export async function writeSecret(name: string, text: string): Promise<void> {
  const oldPieces = await readPieceInfo(name);
  const newPieces = {
    version: oldPieces.version + 1,
    count: Math.ceil(text.length / PIECE_LENGTH),
  };
  for (let i = 0; i < newPieces.count; i++) {
    const piece = text.slice(i * PIECE_LENGTH, (i + 1) * PIECE_LENGTH);
    await setEntry(pieceName(name, newPieces.version, i), piece);
  }
  await setEntry(name, `${newPieces.version}:${newPieces.count}`);
  await removePieces(name, oldPieces);
}

export async function removeSecret(name: string): Promise<void> {
  const oldPieces = await readPieceInfo(name);
  await deleteItemAsync(name);
  await removePieces(name, oldPieces);
}
