import { fields, id, inRole, Refusal, type RoleCall, WireFault } from '../calls.ts';
import * as is from '../kinds.ts';
import type { FolderRecord } from '../sample/library.ts';
import { foldersOf, isIn, libraryOf, summary } from './lessons.ts';

const owner = { RoleName: is.text, AccountId: is.number, UserId: is.number, PageName: is.text };

function shown(call: RoleCall, { role: _role, lessons, ...folder }: FolderRecord) {
  const within = foldersOf(call).filter(({ ParentId }) => ParentId === folder.Id);
  return { ...folder, NumberOfSubLEs: lessons.length, NumberOfSubCategories: within.length };
}

function folderOf(call: RoleCall, folderId: number) {
  const folder = foldersOf(call).find(({ Id }) => Id === folderId);
  if (!folder) throw new Refusal(404, { Message: 'The folder does not exist.' });
  return folder;
}

const now = () => new Date().toISOString();

/** Deletes a folder with its subfolders, and returns the lessons of all of them, for the parent folder. */
function remove(call: RoleCall, folder: FolderRecord): FolderRecord['lessons'] {
  const within = foldersOf(call).filter(({ ParentId }) => ParentId === folder.Id);
  const lessons = [...folder.lessons, ...within.flatMap((each) => remove(call, each))];
  call.state.folders = call.state.folders.filter((each) => each !== folder);
  return lessons;
}

export const folderRoutes = [
  inRole('POST /getlearningexpcategory', (call) => {
    const all = is.record(call.body) && 'GetAll' in call.body;
    if (all) fields(call.body, { PageName: is.text, GetAll: is.flag });
    const parent = all ? undefined : fields(call.body, { ...owner, ParentId: is.number }).ParentId;
    return foldersOf(call)
      .filter(({ ParentId }) => all || ParentId === parent)
      .map((folder) => shown(call, folder));
  }),
  inRole('POST /learningexpcategory', (call) => {
    const given = fields(call.body, { ...owner, Title: is.text, ParentId: is.optional(is.number) });
    const Id = Math.max(0, ...call.state.folders.map((folder) => folder.Id)) + 1;
    call.state.folders.push({
      Id,
      role: call.role.ExtId,
      Title: given.Title,
      ParentId: given.ParentId ?? 0,
      UserId: call.user.Profile.Id,
      AccountId: given.AccountId,
      SchoolId: 0,
      Updated: now(),
      Type: 0,
      lessons: [],
    });
    return Id;
  }),
  inRole('PUT /learningexpcategory', (call) => {
    const { Id, Title } = fields(call.body, { ...owner, Id: is.number, Title: is.text });
    Object.assign(folderOf(call, Id), { Title, Updated: now() });
    return '';
  }),
  inRole('DELETE /learningexpcategory/:id', (call) => {
    const folder = folderOf(call, id(call, 'id'));
    const lessons = remove(call, folder);
    foldersOf(call)
      .find(({ Id }) => Id === folder.ParentId)
      ?.lessons.push(...lessons);
    return '';
  }),
  // Folder 0 is the library itself, with the lessons that are in no folder.
  inRole('GET /getlesconnectedtocategory/Library/:id', (call) => {
    const folders = foldersOf(call);
    const folder = folders.find(({ Id }) => Id === id(call, 'id'));
    return libraryOf(call)
      .filter((entry) =>
        folder
          ? folder.lessons.some(isIn(entry))
          : !folders.some(({ lessons }) => lessons.some(isIn(entry))),
      )
      .map((entry) => ({
        ...summary(call, entry),
        LEId: entry.le.Id,
        CategoryId: folder?.Id ?? 0,
      }));
  }),
  inRole('POST /connectlecatgory', (call) => {
    const given = fields(call.body, {
      LEId: is.list,
      SessionId: is.list,
      CategoryId: is.number,
      PageName: is.text,
    });
    const moved = given.LEId.map((LeId, at) => ({
      LeId: Number(LeId),
      SessionId: Number(given.SessionId[at]),
    }));
    if (moved.some(({ LeId, SessionId }) => Number.isNaN(LeId + SessionId))) {
      throw new WireFault('"LEId" and "SessionId" must be lists of numbers of the same length');
    }
    const target = given.CategoryId === 0 ? undefined : folderOf(call, given.CategoryId);
    for (const folder of foldersOf(call)) {
      folder.lessons = folder.lessons.filter(
        (lesson) =>
          !moved.some((each) => each.LeId === lesson.LeId && each.SessionId === lesson.SessionId),
      );
    }
    target?.lessons.push(...moved);
    return '';
  }),
];
