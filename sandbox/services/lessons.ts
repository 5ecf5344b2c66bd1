import type { Le, Step } from '../../App/storage/records.ts';
import * as is from '../guards.ts';
import {
  checkFields,
  HttpError,
  numberParam,
  type RoleRequest,
  roleRoute,
  type ServiceRequest,
} from '../routes.ts';
import { lessons } from '../sample/lessons.ts';
import { type HubLesson, type HubRecord, LEARNER, OWNER } from '../sample/library.ts';
import { cities, countries, grades, subjects, syllabi } from '../sample/places.ts';

/** A lesson in the library of a role. `SessionId` is the id of the lesson's hub; 0 for the role's own copy. */
export type LibraryEntry = {
  le: Le;
  SessionId: number;
  UserType: number;
  hub?: HubRecord;
  hubLesson?: HubLesson;
};

/**
 * Returns the hubs of the user in the current role. For the role "Learner", these are the hubs in which the user
 * learns; for all other roles, those in which the user teaches.
 */
export const hubsOf = ({ state, user, role }: RoleRequest) => {
  const account = user.Accounts.find((each) => each.Groups.includes(role));
  return state.hubs.flatMap((hub) => {
    const member = hub.members.find(
      ({ UserId, UserType }) =>
        UserId === user.Profile.Id && (UserType === LEARNER) === (role.Name === 'Learner'),
    );
    return member && hub.AccountId === account?.AccountId ? [{ hub, member }] : [];
  });
};

export function libraryOf(request: RoleRequest): LibraryEntry[] {
  const inHubs = hubsOf(request).flatMap(({ hub, member: { UserType } }) =>
    hub.lessons.map((hubLesson) => ({
      LeId: hubLesson.LeId,
      SessionId: hub.Id,
      UserType,
      hub,
      hubLesson,
    })),
  );
  const ownLessons = request.state.ownLessons
    .filter(({ role }) => role === request.role.ExtId)
    .map(({ LeId }) => ({ LeId, SessionId: 0, UserType: OWNER }));
  return [...inHubs, ...ownLessons].flatMap(({ LeId, ...entry }) => {
    const le = lessons.get(LeId);
    return le ? [{ ...entry, le }] : [];
  });
}

const roleLessonKey = ({ role }: RoleRequest, LeId: number, SessionId: number) =>
  `${role.ExtId}-${LeId}-${SessionId}`;

/** The services send this date instead of an empty value. */
export const NO_DATE = '0001-01-01T00:00:00+00:00';

/** Returns the fields of a lesson whose values depend on the hub and the role. */
function roleFields(
  request: RoleRequest,
  { le, SessionId, UserType, hub, hubLesson }: LibraryEntry,
): Le {
  return {
    SessionId,
    SessionName: hub?.Name ?? '',
    SessionUserType: UserType,
    Favourite: false,
    HasReviewed: false,
    ShowAnswer: hub?.ShowAnswer ?? true,
    ShowReward: hub?.ShowReward ?? false,
    Reward: '',
    ReleaseDate: hubLesson?.ReleaseDate ?? NO_DATE,
    DeadlineDate: hubLesson?.DeadlineDate ?? NO_DATE,
    IsAllowedLateSubmission: hubLesson?.IsAllowedLateSubmission ?? false,
    ...request.state.lessonFieldsByRole[roleLessonKey(request, le.Id ?? 0, SessionId)],
  };
}

/** Returns a lesson in the format used for lists: without maps, and with other names for some fields. */
export function lessonSummary(request: RoleRequest, entry: LibraryEntry): Le {
  const { Sitemaps: _tree, Id, Subject, SchoolLevel, Syllabus, OverallRating, ...le } = entry.le;
  return {
    ...le,
    ...roleFields(request, entry),
    LeId: Id,
    Id: 0,
    UserType: entry.UserType,
    Rating: OverallRating,
    SubjectName: Subject,
    GradeName: SchoolLevel,
    SyllabusName: Syllabus,
  };
}

export const isSameLesson =
  (entry: LibraryEntry) =>
  ({ LeId, SessionId }: { LeId: number; SessionId: number }) =>
    LeId === entry.le.Id && SessionId === entry.SessionId;

export const foldersOf = ({ state, role }: RoleRequest) =>
  state.folders.filter((folder) => folder.role === role.ExtId);

/** Filters lessons by the search text and the filters of a request, and returns the requested page. */
function filterLessons(request: RoleRequest, entries: LibraryEntry[]) {
  const words = (request.params.words ?? '').toLowerCase().split(' ').filter(Boolean);
  const getSelectedName = (name: string, list: { Id: number; Name: string }[]) => {
    const selectedId = request.query.get(name);
    return selectedId === null
      ? undefined
      : (list.find(({ Id }) => String(Id) === selectedId)?.Name ?? '');
  };
  const cityId = request.query.get('CityId');
  const countryCode = request.query.get('CountryCode');
  const filters: Partial<Le> = {
    Subject: getSelectedName('SubjectId', subjects),
    SchoolLevel: getSelectedName('SchoolLevId', grades),
    Syllabus: getSelectedName('SyllabusId', syllabi),
    City: cityId
      ? (Object.values(cities)
          .flat()
          .find(({ CityExtId }) => CityExtId === cityId)?.CityName ?? '')
      : undefined,
    Country: countryCode
      ? (countries.find(({ CountryCode }) => CountryCode === countryCode)?.CountryName ?? '')
      : undefined,
  };
  const offset = numberParam(request, 'offset');
  return entries
    .filter(({ le, hub }) => {
      const searchedText = `${le.Name} ${le.Subject} ${hub?.Name}`.toLowerCase();
      return (
        words.every((word) => searchedText.includes(word)) &&
        (filters.Subject ?? le.Subject) === le.Subject &&
        (filters.SchoolLevel ?? le.SchoolLevel) === le.SchoolLevel &&
        (filters.Syllabus ?? le.Syllabus) === le.Syllabus &&
        (filters.City ?? le.City) === le.City &&
        (filters.Country ?? le.Country) === le.Country
      );
    })
    .slice(offset, offset + numberParam(request, 'take'))
    .map((entry) => lessonSummary(request, entry));
}

export function findEntry(request: RoleRequest, LeId: number, SessionId: number) {
  const library = libraryOf(request);
  const isEducator = hubsOf(request).some(
    ({ hub, member }) => hub.Id === SessionId && member.UserType !== LEARNER,
  );
  const found =
    library.find((entry) => isSameLesson(entry)({ LeId, SessionId })) ??
    // An educator can open one of their own lessons with the id of a hub, before adding the lesson to this hub.
    (isEducator ? library.find((entry) => isSameLesson(entry)({ LeId, SessionId: 0 })) : undefined);
  if (!found)
    throw new HttpError(404, { Message: 'This learning experience is not in your library.' });
  return found;
}

export const questionsOf = (le: Le | undefined): Step[] =>
  (le?.Sitemaps ?? [])
    .flatMap((map) => map.Points ?? [])
    .flatMap((point) => point.Phases ?? [])
    .flatMap((phase) => phase.Steps ?? [])
    .filter((step) => step.IsQuestion);

export const maxPointsOf = (step: Step | undefined) => step?.MCQ?.Point ?? step?.Maxpoints ?? 0;

/** Returns the progress in a lesson of each learner of the hub. If the user is a learner, returns only their own. */
function listLearnerResults(request: RoleRequest, LeId: number, SessionId: number) {
  const hub = hubsOf(request).find((each) => each.hub.Id === SessionId);
  const questions = questionsOf(lessons.get(LeId));
  return (hub?.hub.members ?? [])
    .filter(({ Id, UserType }) =>
      hub?.member.UserType === LEARNER ? Id === hub.member.Id : UserType === LEARNER,
    )
    .map(({ Id, UserId }) => {
      const answers = request.state.answers.filter(
        (answer) => answer.SUID === Id && answer.LeId === LeId && answer.SessionId === SessionId,
      );
      return {
        UserId,
        TotalQuestion: questions.length,
        HasAnswer: answers.length,
        TotalPoints: answers.reduce((sum, { Points }) => sum + (Points ?? 0), 0),
        TotalMaxPoints: questions.reduce((sum, question) => sum + maxPointsOf(question), 0),
      };
    });
}

function updateRoleFields(request: RoleRequest, LeId: number, change: Partial<Le>) {
  for (const { le, SessionId } of libraryOf(request)) {
    if (le.Id !== LeId) continue;
    const key = roleLessonKey(request, LeId, SessionId);
    request.state.lessonFieldsByRole[key] = { ...request.state.lessonFieldsByRole[key], ...change };
  }
  return '';
}

const libraryPage = (request: RoleRequest) => filterLessons(request, libraryOf(request));
const lessonParams = (request: ServiceRequest) => ({
  le: numberParam(request, 'le'),
  session: numberParam(request, 'session'),
});

export const lessonRoutes = [
  roleRoute('GET /fulllearningexp/:le/:session', (request) => {
    const { le, session } = lessonParams(request);
    const entry = findEntry(request, le, session);
    return { ...entry.le, ...roleFields(request, entry) };
  }),
  roleRoute('GET /learningexps/library/:offset/:take', libraryPage),
  roleRoute('GET /learningexps/library/:offset/:take/:words', libraryPage),
  roleRoute('GET /GetLEsNotConnectedToCategory/:offset/:take/:words', (request) => {
    const inFolders = foldersOf(request).flatMap((folder) => folder.lessons);
    return filterLessons(
      request,
      libraryOf(request).filter((entry) => !inFolders.some(isSameLesson(entry))),
    );
  }),
  roleRoute('GET /learningexps/GetLEsByCategoryId/:folder/:offset/:take/:words', (request) => {
    const folder = foldersOf(request).find(({ Id }) => Id === numberParam(request, 'folder'));
    return filterLessons(
      request,
      libraryOf(request).filter((entry) => folder?.lessons.some(isSameLesson(entry))),
    );
  }),
  roleRoute('GET /learningexps/PlannerLE', (request) =>
    libraryOf(request).map((entry) => lessonSummary(request, entry)),
  ),
  roleRoute('GET /learningexp/GetLeCompletionByUserId/:user/:le/:session', (request) => {
    const { le, session } = lessonParams(request);
    const result = listLearnerResults(request, le, session).find(
      ({ UserId }) => UserId === numberParam(request, 'user'),
    );
    return result?.TotalQuestion ? Math.floor((100 * result.HasAnswer) / result.TotalQuestion) : 0;
  }),
  roleRoute('GET /sessions/:session/resultsstatus/:le', (request) => {
    const { le, session } = lessonParams(request);
    return listLearnerResults(request, le, session).map(({ UserId, TotalQuestion, HasAnswer }) => ({
      UserId,
      TotalQuestion,
      HasAnswer,
    }));
  }),
  roleRoute('GET /sessions/anw/summary/:session/:le', (request) => {
    const { le, session } = lessonParams(request);
    return listLearnerResults(request, le, session).map(
      ({ UserId, TotalPoints, TotalMaxPoints }) => ({
        UserId,
        TotalPoints,
        TotalMaxPoints,
      }),
    );
  }),
  roleRoute('POST /favourite/:le/0', (request) =>
    updateRoleFields(request, numberParam(request, 'le'), { Favourite: true }),
  ),
  roleRoute('DELETE /favourite/:le/0', (request) =>
    updateRoleFields(request, numberParam(request, 'le'), { Favourite: false }),
  ),
  roleRoute('POST /lereview/', (request) => {
    const { LeId, Rating, Review } = checkFields(request.body, {
      Review: is.optional(is.text),
      Rating: is.optional(is.number),
      LeId: is.number,
      Type: is.number,
    });
    const role = request.role.ExtId;
    const otherReviews = request.state.reviews.filter(
      (each) => each.role !== role || each.LeId !== LeId,
    );
    request.state.reviews = [...otherReviews, { role, LeId, Review: Review ?? '' }];
    return updateRoleFields(request, LeId, {
      HasReviewed: true,
      ...(Rating ? { UserRating: Rating } : {}),
    });
  }),
  roleRoute('POST /session/message/start', (request) => {
    const { LeId, SessionId } = checkFields(request.body, {
      LeId: is.number,
      SessionId: is.number,
    });
    const { hub, le } = findEntry(request, LeId, SessionId);
    request.sendEmail(`the learners of ${hub?.Name}`, `"${le.Name}" has started.`);
    return '';
  }),
];
