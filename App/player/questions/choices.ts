import type { Mcq, McqChoice } from '../../storage/records';

const SINGLE = 1;
const MULTIPLE = 2;

export const sortById = (choices: McqChoice[] = []) => [...choices].sort((a, b) => a.Id - b.Id);

/** Returns the answer in the server's format, which lists all choices, selected or not. */
export const formatAnswer = (choices: McqChoice[], picked: ReadonlySet<number>) =>
  JSON.stringify(choices.map(({ MCQId, Id }) => ({ MCQId, Id, selected: picked.has(Id) })));

/**
 * Returns the ids of the selected choices, or an empty set if the answer isn't a list of choices. The server may send
 * the ids as strings.
 */
export function parseChoices(answer: string): Set<number> {
  try {
    const entries: unknown = JSON.parse(answer);
    if (!Array.isArray(entries)) return new Set();
    return new Set(entries.filter((entry) => entry?.selected === true).map(({ Id }) => Number(Id)));
  } catch {
    return new Set();
  }
}

/** Returns the selection after a press on a choice, or undefined if this type of question can't be answered. */
export function pick({ Type }: Mcq, picked: ReadonlySet<number>, id: number) {
  if (Type === SINGLE) return new Set([id]);
  if (Type !== MULTIPLE) return undefined;
  const after = new Set(picked);
  if (!after.delete(id)) after.add(id);
  return after;
}

export const isAnswerable = ({ Type }: Mcq) => Type === SINGLE || Type === MULTIPLE;
export const allowsSeveralChoices = ({ Type }: Mcq) => Type === MULTIPLE;
