// For tests: the secrets are only in memory.
const entries = new Map<string, string>();

export const readSecret = async (name: string): Promise<string | null> => entries.get(name) ?? null;
export async function writeSecret(name: string, text: string): Promise<void> {
  entries.set(name, text);
}
export async function removeSecret(name: string): Promise<void> {
  entries.delete(name);
}
