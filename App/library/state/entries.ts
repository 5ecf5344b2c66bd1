import { Accessors } from '../../storage/Accessors';
import type { Le } from '../../storage/records';
import type { LeState } from './LeState';

/** The key includes the session id, because a lesson is listed once for each session in which the user has it. */
export const listKey = (le: Le) => `${Accessors.LE.getId(le)}-${le.SessionId}`;

type Change = Partial<Le>;
type Edit = (list: Le[]) => Le[];

/** Applies `edit` to the lists of the library and of all folders. Returns the same state if no list has changed. */
export function editLists(state: LeState, edit: Edit): LeState {
  const experiences = edit(state.experiences);
  let { folderExperiences } = state;
  for (const [folder, list] of Object.entries(folderExperiences)) {
    const edited = edit(list);
    if (edited !== list) folderExperiences = { ...folderExperiences, [folder]: edited };
  }
  return experiences === state.experiences && folderExperiences === state.folderExperiences
    ? state
    : { ...state, experiences, folderExperiences };
}

/**
 * Merges the result of `getChange` into each lesson; undefined leaves the lesson unchanged. Returns the same array if
 * no value has changed, so that nothing is rendered again.
 */
export function changeEntries(list: Le[], getChange: (le: Le) => Change | undefined): Le[] {
  let hasChanged = false;
  const newList = list.map((le) => {
    const change = getChange(le);
    if (!change) return le;
    const entry = { ...le, ...change };
    const fields = Object.keys(change) as (keyof Change)[];
    if (fields.every((field) => entry[field] === le[field])) return le;
    hasChanged = true;
    return entry;
  });
  return hasChanged ? newList : list;
}
