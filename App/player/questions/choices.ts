import type { Mcq, McqChoice } from '../../storage/records';

const SINGLE_CHOICE = 1;
const MULTIPLE_CHOICE = 2;

export const sortById = (choices: McqChoice[] = []) => [...choices].sort((a, b) => a.Id - b.Id);

/** Returns the answer in the server's format, which lists all choices, selected or not. */
export const formatAnswer = (choices: McqChoice[], selectedIds: ReadonlySet<number>) =>
  JSON.stringify(choices.map(({ MCQId, Id }) => ({ MCQId, Id, selected: selectedIds.has(Id) })));

/**
 * Returns the ids of the selected choices, or an empty set if the answer isn't a list of choices. The server may send
 * the ids as strings.
 */
export function parseSelectedIds(answer: string): Set<number> {
  try {
    const entries: unknown = JSON.parse(answer);
    if (!Array.isArray(entries)) return new Set();
    return new Set(entries.filter((entry) => entry?.selected === true).map(({ Id }) => Number(Id)));
  } catch {
    return new Set();
  }
}

/** Returns the selection after a press on a choice, or undefined if this type of question can't be answered. */
export function toggleChoice({ Type }: Mcq, selectedIds: ReadonlySet<number>, id: number) {
  if (Type === SINGLE_CHOICE) return new Set([id]);
  if (Type !== MULTIPLE_CHOICE) return undefined;
  const newSelection = new Set(selectedIds);
  if (!newSelection.delete(id)) newSelection.add(id);
  return newSelection;
}

export const isAnswerable = ({ Type }: Mcq) => Type === SINGLE_CHOICE || Type === MULTIPLE_CHOICE;
export const allowsSeveralChoices = ({ Type }: Mcq) => Type === MULTIPLE_CHOICE;
