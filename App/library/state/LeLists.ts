import type { ActionOf, Handlers } from '../../shell/store/slices';
import { Accessors } from '../../storage/Accessors';
import type { Le } from '../../storage/records';
import { changeEntries, editLists, listKey } from './entries';
import { type LeState, marked, type ResultStatus, type Scores } from './LeState';

export type LeListType = 'Library' | 'Folder';
export type Completion = { LeId: number; SessionId?: number; Completion: number };
/** `null` when the prompt was closed without a word. */
export type Review = { leId: number; rating: number | null; review: string | null };

/** `offset` is how many lessons the list already shows; 0 loads it afresh. */
export const Actions = {
  leListAttempt: (offset: number) => ({ type: 'LE_LIST_ATTEMPT', offset }) as const,
  leListSuccess: (result: Le[], offset: number, leListReachedBottom?: boolean) =>
    ({ type: 'LE_LIST_SUCCESS', result, offset, leListReachedBottom }) as const,
  leListFailure: (errorMessage: string) => ({ type: 'LE_LIST_FAILURE', errorMessage }) as const,
  leListReset: () => ({ type: 'LE_LIST_RESET' }) as const,
  leListReachedBottom: (isReached: boolean) =>
    ({ type: 'LE_LIST_REACHED_BOTTOM', isReached }) as const,

  leFolderAttempt: (folderId: number, offset: number) =>
    ({ type: 'LE_FOLDER_ATTEMPT', folderId, offset }) as const,
  leFolderSuccess: (
    folderId: number,
    result: Le[],
    offset: number,
    leFolderReachedBottom?: boolean,
  ) => ({ type: 'LE_FOLDER_SUCCESS', folderId, result, offset, leFolderReachedBottom }) as const,
  leFolderFailure: (errorMessage: string) => ({ type: 'LE_FOLDER_FAILURE', errorMessage }) as const,
  leFolderReset: (folderId: number) => ({ type: 'LE_FOLDER_RESET', folderId }) as const,
  leFolderReachedBottom: (isReached: boolean) =>
    ({ type: 'LE_FOLDER_REACHED_BOTTOM', isReached }) as const,

  leListCompletionAttempt: (
    leType: LeListType,
    leList: Pick<Le, 'LeId' | 'SessionId'>[],
    folderId?: number,
  ) => ({ type: 'LE_LIST_COMPLETION_ATTEMPT', leType, leList, folderId }) as const,
  leListCompletionSuccess: (leType: LeListType, result: Completion[], folderId?: number) =>
    ({ type: 'LE_LIST_COMPLETION_SUCCESS', leType, result, folderId }) as const,
  leListCompletionFailure: (errorMessage: string) =>
    ({ type: 'LE_LIST_COMPLETION_FAILURE', errorMessage }) as const,

  sessionResultStatusAttempt: (sId: number, leId: number) =>
    ({ type: 'SESSION_RESULT_STATUS_ATTEMPT', sId, leId }) as const,
  /** One of the two figures at a time. */
  sessionResultStatusSuccess: (sessionResultStatus?: ResultStatus, leScores?: Scores) =>
    ({ type: 'SESSION_RESULT_STATUS_SUCCESS', sessionResultStatus, leScores }) as const,
  sessionResultStatusFailure: (errorMessage?: string) =>
    ({ type: 'SESSION_RESULT_STATUS_FAILURE', errorMessage }) as const,

  leSetFavorite: (id: number, isFavorite: boolean) =>
    ({ type: 'LE_FAVORITE_SET', id, isFavorite }) as const,
  leFavoriteAttempt: (id: number) => ({ type: 'LE_FAVORITE_ATTEMPT', id }) as const,
  leFavoriteSuccess: () => ({ type: 'LE_FAVORITE_SUCCESS' }) as const,
  leFavoriteFailure: (errorMessage: string) =>
    ({ type: 'LE_FAVORITE_FAILURE', errorMessage }) as const,
  leUnfavoriteAttempt: (id: number) => ({ type: 'LE_UNFAVORITE_ATTEMPT', id }) as const,
  leUnfavoriteSuccess: () => ({ type: 'LE_UNFAVORITE_SUCCESS' }) as const,
  leUnfavoriteFailure: (errorMessage: string) =>
    ({ type: 'LE_UNFAVORITE_FAILURE', errorMessage }) as const,

  leSendPushNotificationAttempt: (leId: number, sessionId: number) =>
    ({ type: 'LE_SEND_START_NOTIFICATION_ATTEMPT', leId, sessionId }) as const,
  leSendPushNotificationSuccess: () => ({ type: 'LE_SEND_START_NOTIFICATION_SUCCESS' }) as const,
  leSendPushNotificationFailure: (errorMessage: string) =>
    ({ type: 'LE_SEND_START_NOTIFICATION_FAILURE', errorMessage }) as const,

  leReviewUpsert: (data: Review) => ({ type: 'LE_REVIEW_UPSERT', data }) as const,
  leReviewUpsertSuccess: (data: Review) => ({ type: 'LE_REVIEW_UPSERT_SUCCESS', data }) as const,
  leReviewUpsertFailure: (error: string) => ({ type: 'LE_REVIEW_UPSERT_FAILURE', error }) as const,
  leReviewGetSuccess: (hasReviewed: boolean) =>
    ({ type: 'LE_REVIEW_GET_SUCCESS', hasReviewed }) as const,

  leScanQrCodeAttempt: (qrCode: string) => ({ type: 'LE_SCAN_QR_CODE_ATTEMPT', qrCode }) as const,
  leScanQrCodeSuccess: () => ({ type: 'LE_SCAN_QR_CODE_SUCCESS' }) as const,
  leScanQrCodeFailure: () => ({ type: 'LE_SCAN_QR_CODE_FAILURE' }) as const,
};

/**
 * A page put behind the ones before it. A lesson that moved down meanwhile comes again: it keeps its first place. A list
 * that is loaded afresh keeps the figures that are asked for one by one, until the new ones are there.
 */
function withPage(list: Le[], page: Le[], offset: number) {
  const known = new Map(list.map((le) => [listKey(le), le]));
  if (offset > 0) return [...list, ...page.filter((le) => !known.has(listKey(le)))];
  return changeEntries(page, (le) => {
    const Completion = le.Completion ?? known.get(listKey(le))?.Completion;
    return Completion === undefined ? undefined : { Completion };
  });
}

/** Told by the page itself, or by the same offset coming twice: no page came after it. */
const atBottom = (told: boolean | undefined, offset: number, last: number | null, was: boolean) =>
  told ?? (offset === last || was);

export const ACTION_HANDLERS: Handlers<LeState, ActionOf<typeof Actions>> = {
  LE_LIST_ATTEMPT: (state) => ({
    ...marked(state, { attemptingList: true }),
    leListFailed: false,
  }),
  LE_LIST_SUCCESS: (state, { result, offset, leListReachedBottom: told }) => ({
    ...marked(state, { attemptingList: false }),
    experiences: withPage(state.experiences, result, offset),
    leListReachedBottom: atBottom(told, offset, state.leListOffset, state.leListReachedBottom),
    leListOffset: offset,
  }),
  LE_LIST_FAILURE: (state) => ({
    ...marked(state, { attemptingList: false }),
    experiences: [],
    leListFailed: true,
    leListReachedBottom: true,
    leListOffset: null,
  }),
  LE_LIST_RESET: (state) => ({
    ...state,
    experiences: [],
    leListReachedBottom: false,
    leListOffset: null,
  }),
  LE_LIST_REACHED_BOTTOM: (state, { isReached }) => ({
    ...state,
    leListReachedBottom: isReached,
    leListOffset: null,
  }),

  LE_FOLDER_ATTEMPT: (state) => ({
    ...marked(state, { attemptingFolder: true }),
    leFolderFailed: false,
  }),
  LE_FOLDER_SUCCESS: (state, { folderId, result, offset, leFolderReachedBottom: told }) => ({
    ...marked(state, { attemptingFolder: false }),
    folderExperiences: {
      ...state.folderExperiences,
      [folderId]: withPage(state.folderExperiences[folderId] ?? [], result, offset),
    },
    leFolderReachedBottom: atBottom(
      told,
      offset,
      state.leFolderOffset,
      state.leFolderReachedBottom,
    ),
    leFolderOffset: offset,
  }),
  LE_FOLDER_FAILURE: (state) => ({
    ...marked(state, { attemptingFolder: false }),
    leFolderFailed: true,
    leFolderReachedBottom: true,
    leFolderOffset: null,
  }),
  LE_FOLDER_RESET: (state, { folderId }) => ({
    ...state,
    folderExperiences:
      folderId > 0 ? { ...state.folderExperiences, [folderId]: [] } : state.folderExperiences,
    leFolderReachedBottom: false,
    leFolderOffset: null,
  }),
  LE_FOLDER_REACHED_BOTTOM: (state, { isReached }) => ({
    ...state,
    leFolderReachedBottom: isReached,
    leFolderOffset: null,
  }),

  LE_LIST_COMPLETION_ATTEMPT: (state) => marked(state, { attemptingListCompletion: true }),
  LE_LIST_COMPLETION_SUCCESS(state, { leType, result, folderId }) {
    const next = marked(state, { attemptingListCompletion: false });
    const figures = new Map(result.map((item) => [listKey(item), item.Completion]));
    const complete = (list: Le[]) =>
      changeEntries(list, (le) => {
        const Completion = figures.get(listKey(le));
        return Completion === undefined ? undefined : { Completion };
      });
    if (leType === 'Library') {
      const experiences = complete(state.experiences);
      return experiences === state.experiences ? next : { ...next, experiences };
    }
    const list = state.folderExperiences[folderId ?? 0];
    return list && folderId
      ? { ...next, folderExperiences: { ...state.folderExperiences, [folderId]: complete(list) } }
      : next;
  },
  LE_LIST_COMPLETION_FAILURE: (state) => marked(state, { attemptingListCompletion: false }),

  SESSION_RESULT_STATUS_ATTEMPT: (state) => marked(state, { attemptingSessionResultStatus: true }),
  SESSION_RESULT_STATUS_SUCCESS: (state, { sessionResultStatus, leScores }) => ({
    ...marked(state, { attemptingSessionResultStatus: false }),
    ...(sessionResultStatus ? { sessionResultStatus } : { leScores: leScores ?? {} }),
  }),
  SESSION_RESULT_STATUS_FAILURE: (state) => marked(state, { attemptingSessionResultStatus: false }),

  LE_FAVORITE_SET(state, { id, isFavorite }) {
    const next = editLists(state, (list) =>
      changeEntries(list, (le) =>
        Accessors.LE.getId(le) === id ? { Favourite: isFavorite } : undefined,
      ),
    );
    const open = state.lesson.experience[id];
    if (!open || open.Favourite === isFavorite) return next;
    const experience = { ...state.lesson.experience, [id]: { ...open, Favourite: isFavorite } };
    return { ...next, lesson: { ...state.lesson, experience } };
  },

  LE_REVIEW_UPSERT_SUCCESS: (state, { data: { leId, rating, review } }) => ({
    ...state,
    userReview: { ...state.userReview, [leId]: { rating, review } },
  }),
  LE_REVIEW_GET_SUCCESS: (state, { hasReviewed }) =>
    state.hasThisLeReviewed === hasReviewed ? state : { ...state, hasThisLeReviewed: hasReviewed },

  LE_SCAN_QR_CODE_ATTEMPT: (state) => marked(state, { scanningQrCode: true }),
  LE_SCAN_QR_CODE_SUCCESS: (state) => marked(state, { scanningQrCode: false }),
  LE_SCAN_QR_CODE_FAILURE: (state) => marked(state, { scanningQrCode: false }),
};
