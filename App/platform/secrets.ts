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
 * A text is stored in pieces. The entry `name` contains their version and number, as "version:count". It is written
 * after the pieces, so that the old text is still complete if the app is killed before.
 */
async function readPieceInfo(name: string) {
  const [round = 0, count = 0] = ((await getItemAsync(name)) ?? '').split(':').map(Number);
  return { round, count };
}
const pieceName = (name: string, round: number, index: number) => `${name}.${round}.${index}`;

async function removePieces(name: string, { round, count }: { round: number; count: number }) {
  for (let i = 0; i < count; i++) await deleteItemAsync(pieceName(name, round, i));
}

/** Returns null if no text is stored under this name, or if one of its pieces is missing. */
export async function readSecret(name: string): Promise<string | null> {
  const { round, count } = await readPieceInfo(name);
  let text = '';
  for (let i = 0; i < count; i++) {
    const piece = await getItemAsync(pieceName(name, round, i));
    if (piece === null) return null;
    text += piece;
  }
  return count ? text : null;
}

export async function writeSecret(name: string, text: string): Promise<void> {
  const old = await readPieceInfo(name);
  const next = { round: old.round + 1, count: Math.ceil(text.length / PIECE_LENGTH) };
  for (let i = 0; i < next.count; i++) {
    const piece = text.slice(i * PIECE_LENGTH, (i + 1) * PIECE_LENGTH);
    await setEntry(pieceName(name, next.round, i), piece);
  }
  await setEntry(name, `${next.round}:${next.count}`);
  await removePieces(name, old);
}

export async function removeSecret(name: string): Promise<void> {
  const old = await readPieceInfo(name);
  await deleteItemAsync(name);
  await removePieces(name, old);
}
