import type { Mcq, McqChoice } from '../../storage/records';

const SINGLE = 1;
const MULTIPLE = 2;

export const inOrder = (choices: McqChoice[] = []) => [...choices].sort((a, b) => a.Id - b.Id);

/** The answer as the services write it: every choice, picked or not. */
export const answerWith = (choices: McqChoice[], picked: ReadonlySet<number>) =>
  JSON.stringify(choices.map(({ MCQId, Id }) => ({ MCQId, Id, selected: picked.has(Id) })));

/** The picked choices of an answer. Their ids may come back as texts; what is no such list picks nothing. */
export function pickedIn(answer: string): Set<number> {
  try {
    const entries: unknown = JSON.parse(answer);
    if (!Array.isArray(entries)) return new Set();
    return new Set(entries.filter((entry) => entry?.selected === true).map(({ Id }) => Number(Id)));
  } catch {
    return new Set();
  }
}

/** What is picked after a press on one choice; nothing for a kind of question that takes none. */
export function pick({ Type }: Mcq, picked: ReadonlySet<number>, id: number) {
  if (Type === SINGLE) return new Set([id]);
  if (Type !== MULTIPLE) return undefined;
  const after = new Set(picked);
  if (!after.delete(id)) after.add(id);
  return after;
}

export const isAnswerable = ({ Type }: Mcq) => Type === SINGLE || Type === MULTIPLE;
export const takesSeveral = ({ Type }: Mcq) => Type === MULTIPLE;
