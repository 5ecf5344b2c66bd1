import * as is from '../guards.ts';
import {
  checkFields,
  HttpError,
  InvalidRequest,
  numberParam,
  type RoleRequest,
  roleRoute,
} from '../routes.ts';
import type { FolderRecord } from '../sample/library.ts';
import { foldersOf, isSameLesson, lessonSummary, libraryOf } from './lessons.ts';

const ownerFields = {
  RoleName: is.text,
  AccountId: is.number,
  UserId: is.number,
  PageName: is.text,
};

function folderReply(request: RoleRequest, { role: _role, lessons, ...folder }: FolderRecord) {
  const subfolders = foldersOf(request).filter(({ ParentId }) => ParentId === folder.Id);
  return { ...folder, NumberOfSubLEs: lessons.length, NumberOfSubCategories: subfolders.length };
}

function findFolder(request: RoleRequest, folderId: number) {
  const folder = foldersOf(request).find(({ Id }) => Id === folderId);
  if (!folder) throw new HttpError(404, { Message: 'The folder does not exist.' });
  return folder;
}

const currentDate = () => new Date().toISOString();

/** Deletes a folder with its subfolders. Returns all their lessons, which the caller moves to the parent folder. */
function removeFolder(request: RoleRequest, folder: FolderRecord): FolderRecord['lessons'] {
  const subfolders = foldersOf(request).filter(({ ParentId }) => ParentId === folder.Id);
  const lessons = [...folder.lessons, ...subfolders.flatMap((each) => removeFolder(request, each))];
  request.state.folders = request.state.folders.filter((each) => each !== folder);
  return lessons;
}

export const folderRoutes = [
  roleRoute('POST /getlearningexpcategory', (request) => {
    const isGetAll = is.record(request.body) && 'GetAll' in request.body;
    if (isGetAll) checkFields(request.body, { PageName: is.text, GetAll: is.boolean });
    const parentId = isGetAll
      ? undefined
      : checkFields(request.body, { ...ownerFields, ParentId: is.number }).ParentId;
    return foldersOf(request)
      .filter(({ ParentId }) => isGetAll || ParentId === parentId)
      .map((folder) => folderReply(request, folder));
  }),
  roleRoute('POST /learningexpcategory', (request) => {
    const input = checkFields(request.body, {
      ...ownerFields,
      Title: is.text,
      ParentId: is.optional(is.number),
    });
    const Id = Math.max(0, ...request.state.folders.map((folder) => folder.Id)) + 1;
    request.state.folders.push({
      Id,
      role: request.role.ExtId,
      Title: input.Title,
      ParentId: input.ParentId ?? 0,
      UserId: request.user.Profile.Id,
      AccountId: input.AccountId,
      SchoolId: 0,
      Updated: currentDate(),
      Type: 0,
      lessons: [],
    });
    return Id;
  }),
  roleRoute('PUT /learningexpcategory', (request) => {
    const { Id, Title } = checkFields(request.body, {
      ...ownerFields,
      Id: is.number,
      Title: is.text,
    });
    Object.assign(findFolder(request, Id), { Title, Updated: currentDate() });
    return '';
  }),
  roleRoute('DELETE /learningexpcategory/:id', (request) => {
    const folder = findFolder(request, numberParam(request, 'id'));
    const lessons = removeFolder(request, folder);
    foldersOf(request)
      .find(({ Id }) => Id === folder.ParentId)
      ?.lessons.push(...lessons);
    return '';
  }),
  // With folder id 0, returns the lessons that are in no folder.
  roleRoute('GET /getlesconnectedtocategory/Library/:id', (request) => {
    const folders = foldersOf(request);
    const folder = folders.find(({ Id }) => Id === numberParam(request, 'id'));
    return libraryOf(request)
      .filter((entry) =>
        folder
          ? folder.lessons.some(isSameLesson(entry))
          : !folders.some(({ lessons }) => lessons.some(isSameLesson(entry))),
      )
      .map((entry) => ({
        ...lessonSummary(request, entry),
        LEId: entry.le.Id,
        CategoryId: folder?.Id ?? 0,
      }));
  }),
  roleRoute('POST /connectlecatgory', (request) => {
    const input = checkFields(request.body, {
      LEId: is.list,
      SessionId: is.list,
      CategoryId: is.number,
      PageName: is.text,
    });
    const movedLessons = input.LEId.map((LeId, index) => ({
      LeId: Number(LeId),
      SessionId: Number(input.SessionId[index]),
    }));
    if (movedLessons.some(({ LeId, SessionId }) => Number.isNaN(LeId + SessionId))) {
      throw new InvalidRequest(
        '"LEId" and "SessionId" must be lists of numbers of the same length',
      );
    }
    const target = input.CategoryId === 0 ? undefined : findFolder(request, input.CategoryId);
    for (const folder of foldersOf(request)) {
      folder.lessons = folder.lessons.filter(
        (lesson) =>
          !movedLessons.some(
            (each) => each.LeId === lesson.LeId && each.SessionId === lesson.SessionId,
          ),
      );
    }
    target?.lessons.push(...movedLessons);
    return '';
  }),
];
