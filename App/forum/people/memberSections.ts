import type { ForumUserInfo } from '../../storage/records';
import { LETTERS } from './AlphabetSideIndex';

/** The row of a letter, and rows of people below it. */
export type MemberRow = { letter: string; people?: ForumUserInfo[] };

const OTHERS = '#';
function letterOf({ firstName = '' }: ForumUserInfo) {
  // "É" stands under E.
  const first = firstName.trim().normalize('NFD').charAt(0).toUpperCase();
  return first && LETTERS.includes(first) ? first : OTHERS;
}

const isFound = ({ email, firstName, middleName, lastName }: ForumUserInfo, words: string) =>
  [email, firstName, middleName, lastName].some((text) => text?.toLowerCase().includes(words));

/** Those that are searched for, under the first letters of their names, so many in a row. */
export function rowsOf(members: ForumUserInfo[], search: string | null, columns: number) {
  const words = (search ?? '').toLowerCase();
  const sections = new Map(LETTERS.map((letter) => [letter, Array<ForumUserInfo>()]));
  for (const member of members) {
    if (isFound(member, words) || !words) sections.get(letterOf(member))?.push(member);
  }
  return [...sections].flatMap(([letter, people]): MemberRow[] => {
    if (people.length === 0) return [];
    const rows: MemberRow[] = [{ letter }];
    for (let at = 0; at < people.length; at += columns) {
      rows.push({ letter, people: people.slice(at, at + columns) });
    }
    return rows;
  });
}
