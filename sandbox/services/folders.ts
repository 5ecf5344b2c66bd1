import {
  checkFields,
  HttpError,
  InvalidRequest,
  numberParam,
  type RoleCall,
  roleRoute,
} from '../calls.ts';
import * as is from '../guards.ts';
import type { FolderRecord } from '../sample/library.ts';
import { foldersOf, isSameLesson, lessonSummary, libraryOf } from './lessons.ts';

const ownerFields = {
  RoleName: is.text,
  AccountId: is.number,
  UserId: is.number,
  PageName: is.text,
};

function folderReply(call: RoleCall, { role: _role, lessons, ...folder }: FolderRecord) {
  const within = foldersOf(call).filter(({ ParentId }) => ParentId === folder.Id);
  return { ...folder, NumberOfSubLEs: lessons.length, NumberOfSubCategories: within.length };
}

function findFolder(call: RoleCall, folderId: number) {
  const folder = foldersOf(call).find(({ Id }) => Id === folderId);
  if (!folder) throw new HttpError(404, { Message: 'The folder does not exist.' });
  return folder;
}

const now = () => new Date().toISOString();

/** Deletes a folder with its subfolders, and returns the lessons of all of them, for the parent folder. */
function removeFolder(call: RoleCall, folder: FolderRecord): FolderRecord['lessons'] {
  const within = foldersOf(call).filter(({ ParentId }) => ParentId === folder.Id);
  const lessons = [...folder.lessons, ...within.flatMap((each) => removeFolder(call, each))];
  call.state.folders = call.state.folders.filter((each) => each !== folder);
  return lessons;
}

export const folderRoutes = [
  roleRoute('POST /getlearningexpcategory', (call) => {
    const all = is.record(call.body) && 'GetAll' in call.body;
    if (all) checkFields(call.body, { PageName: is.text, GetAll: is.boolean });
    const parent = all
      ? undefined
      : checkFields(call.body, { ...ownerFields, ParentId: is.number }).ParentId;
    return foldersOf(call)
      .filter(({ ParentId }) => all || ParentId === parent)
      .map((folder) => folderReply(call, folder));
  }),
  roleRoute('POST /learningexpcategory', (call) => {
    const input = checkFields(call.body, {
      ...ownerFields,
      Title: is.text,
      ParentId: is.optional(is.number),
    });
    const Id = Math.max(0, ...call.state.folders.map((folder) => folder.Id)) + 1;
    call.state.folders.push({
      Id,
      role: call.role.ExtId,
      Title: input.Title,
      ParentId: input.ParentId ?? 0,
      UserId: call.user.Profile.Id,
      AccountId: input.AccountId,
      SchoolId: 0,
      Updated: now(),
      Type: 0,
      lessons: [],
    });
    return Id;
  }),
  roleRoute('PUT /learningexpcategory', (call) => {
    const { Id, Title } = checkFields(call.body, { ...ownerFields, Id: is.number, Title: is.text });
    Object.assign(findFolder(call, Id), { Title, Updated: now() });
    return '';
  }),
  roleRoute('DELETE /learningexpcategory/:id', (call) => {
    const folder = findFolder(call, numberParam(call, 'id'));
    const lessons = removeFolder(call, folder);
    foldersOf(call)
      .find(({ Id }) => Id === folder.ParentId)
      ?.lessons.push(...lessons);
    return '';
  }),
  // Folder 0 is the library itself, with the lessons that are in no folder.
  roleRoute('GET /getlesconnectedtocategory/Library/:id', (call) => {
    const folders = foldersOf(call);
    const folder = folders.find(({ Id }) => Id === numberParam(call, 'id'));
    return libraryOf(call)
      .filter((entry) =>
        folder
          ? folder.lessons.some(isSameLesson(entry))
          : !folders.some(({ lessons }) => lessons.some(isSameLesson(entry))),
      )
      .map((entry) => ({
        ...lessonSummary(call, entry),
        LEId: entry.le.Id,
        CategoryId: folder?.Id ?? 0,
      }));
  }),
  roleRoute('POST /connectlecatgory', (call) => {
    const input = checkFields(call.body, {
      LEId: is.list,
      SessionId: is.list,
      CategoryId: is.number,
      PageName: is.text,
    });
    const moved = input.LEId.map((LeId, at) => ({
      LeId: Number(LeId),
      SessionId: Number(input.SessionId[at]),
    }));
    if (moved.some(({ LeId, SessionId }) => Number.isNaN(LeId + SessionId))) {
      throw new InvalidRequest(
        '"LEId" and "SessionId" must be lists of numbers of the same length',
      );
    }
    const target = input.CategoryId === 0 ? undefined : findFolder(call, input.CategoryId);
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
