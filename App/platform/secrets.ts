import { AFTER_FIRST_UNLOCK, deleteItemAsync, getItemAsync, setItemAsync } from 'expo-secure-store';

/**
 * Longer texts are stored in several pieces, because an entry of the secure store can have only 2048 bytes. The texts
 * are ASCII (JSON with tokens), so each character has one byte.
 */
const MAX_PIECE_LENGTH = 2000;

/**
 * `AFTER_FIRST_UNLOCK` allows writing while the phone is locked. This is needed because a push message may start the
 * app on a locked phone, and the app may then have to save a renewed token.
 */
const setEntry = (name: string, text: string) =>
  setItemAsync(name, text, { keychainAccessible: AFTER_FIRST_UNLOCK });

/**
 * Returns the version and the number of the pieces of a text; both are 0 if there is no text. The entry `name` contains
 * them as "version:count". It is written after the new pieces, so that the old text stays valid if the app is killed
 * while it writes the new pieces.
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
    count: Math.ceil(text.length / MAX_PIECE_LENGTH),
  };
  for (let i = 0; i < newPieces.count; i++) {
    const piece = text.slice(i * MAX_PIECE_LENGTH, (i + 1) * MAX_PIECE_LENGTH);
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
