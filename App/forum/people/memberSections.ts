import type { ForumUserInfo } from '../../storage/records';
import { LETTERS } from './AlphabetSideIndex';

/** `letter` stands above the first of each section. */
export type Member = { person: ForumUserInfo; letter?: string };
/** A row for a letter alone, or one of people. */
export type MemberRow = { letter?: string; members: Member[] };

const OTHERS = '#';
function letterOf({ firstName = '' }: ForumUserInfo) {
  // "É" stands under E.
  const first = firstName.trim().normalize('NFD').charAt(0).toUpperCase();
  return first && LETTERS.includes(first) ? first : OTHERS;
}

const isFound = ({ email, firstName, middleName, lastName }: ForumUserInfo, words: string) =>
  [email, firstName, middleName, lastName].some((text) => text?.toLowerCase().includes(words));

const inRowsOf = (columns: number, members: Member[]): MemberRow[] =>
  Array.from({ length: Math.ceil(members.length / columns) }, (_, row) => ({
    members: members.slice(row * columns, (row + 1) * columns),
  }));

type Grid = {
  columns: number;
  /** In a wide window the sections follow each other without a break: most have one or two people. */
  isWide: boolean;
};

/** Those that are searched for, under the first letters of their names. */
export function rowsOf(members: ForumUserInfo[], search: string | null, { columns, isWide }: Grid) {
  const words = (search ?? '').toLowerCase();
  const sections = new Map(LETTERS.map((letter) => [letter, Array<Member>()]));
  for (const person of members) {
    if (isFound(person, words) || !words) sections.get(letterOf(person))?.push({ person });
  }
  const filled = [...sections].filter(([, people]) => people.length > 0);
  if (isWide) {
    const lettered = ([letter, people]: [string, Member[]]) =>
      people.map((member, at) => (at === 0 ? { ...member, letter } : member));
    return inRowsOf(columns, filled.flatMap(lettered));
  }
  return filled.flatMap(([letter, people]) => [
    { letter, members: [] },
    ...inRowsOf(columns, people),
  ]);
}
