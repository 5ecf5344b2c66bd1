import { AFTER_FIRST_UNLOCK, deleteItemAsync, getItemAsync, setItemAsync } from 'expo-secure-store';

/** One entry of the secure store holds 2048 bytes; our texts are JSON of tokens, so a character is a byte. */
const PIECE = 2000;

/** A message may wake the app while the phone lies locked, and a token that is renewed then must be kept. */
const set = (name: string, text: string) =>
  setItemAsync(name, text, { keychainAccessible: AFTER_FIRST_UNLOCK });

/** "round:count" of the pieces that make up the text. Written last, so a killed app finds the old text whole. */
async function headOf(name: string) {
  const [round = 0, count = 0] = ((await getItemAsync(name)) ?? '').split(':').map(Number);
  return { round, count };
}
const pieceName = (name: string, round: number, index: number) => `${name}.${round}.${index}`;

async function removePieces(name: string, { round, count }: { round: number; count: number }) {
  for (let i = 0; i < count; i++) await deleteItemAsync(pieceName(name, round, i));
}

/** Small secret texts, kept by the device itself. */
export async function readSecret(name: string): Promise<string | null> {
  const { round, count } = await headOf(name);
  let text = '';
  for (let i = 0; i < count; i++) {
    const piece = await getItemAsync(pieceName(name, round, i));
    if (piece === null) return null;
    text += piece;
  }
  return count ? text : null;
}

export async function writeSecret(name: string, text: string): Promise<void> {
  const old = await headOf(name);
  const next = { round: old.round + 1, count: Math.ceil(text.length / PIECE) };
  for (let i = 0; i < next.count; i++) {
    const piece = text.slice(i * PIECE, (i + 1) * PIECE);
    await set(pieceName(name, next.round, i), piece);
  }
  await set(name, `${next.round}:${next.count}`);
  await removePieces(name, old);
}

export async function removeSecret(name: string): Promise<void> {
  const old = await headOf(name);
  await deleteItemAsync(name);
  await removePieces(name, old);
}
