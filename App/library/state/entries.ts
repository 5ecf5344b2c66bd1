import { Accessors } from '../../storage/Accessors';
import type { Le } from '../../storage/records';
import type { LeState } from './LeState';

/** The same lesson may be held in several sessions: each is an entry of its own. */
export const listKey = (le: Le) => `${Accessors.LE.getId(le)}-${le.SessionId}`;

type Change = Partial<Le>;
type Edit = (list: Le[]) => Le[];

/** Runs over the library list and every folder's; the same state when no list has changed. */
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

/** Puts each entry's change on it; the same list when nothing differs. */
export function changeEntries(list: Le[], changeOf: (le: Le) => Change | undefined): Le[] {
  let changed = false;
  const next = list.map((le) => {
    const change = changeOf(le);
    if (!change) return le;
    const entry = { ...le, ...change };
    const fields = Object.keys(change) as (keyof Change)[];
    if (fields.every((field) => entry[field] === le[field])) return le;
    changed = true;
    return entry;
  });
  return changed ? next : list;
}
