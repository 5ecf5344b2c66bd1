import { ActionCreators } from '../../shell/store/ActionCreators';
import { deleteSavedDraft } from '../../shell/store/DraftFlows';
import { call, type Flow, put, select, UserFacingError } from '../../shell/store/flows';
import { StoreSelectors } from '../../shell/store/StoreSelectors';
import { ToastHelper } from '../../shell/store/ToastHelper';
import { Database } from '../Database';
import type { NewRecord } from '../StoredRecords';
import { saveAndFlush, saveInBackground } from '../saving';
import type { Attachment, AttachmentFile } from '../submissions';
import { isCurrentRole } from './handling';
import { prepareFile } from './uploads';

// When the user saves or submits something, it is first stored in the database, together with the job that sends it.
// Only then may the app report that it is saved.

const NO_ROLE_ERROR = new UserFacingError(
  'No role is chosen',
  'Choose yours in Settings, Switch Roles.',
);
const ROLES_LOADING_ERROR = new UserFacingError('Error', Database.NO_OWNER_MESSAGE);

/**
 * Returns the current role key, which is stored as the owner of new data. If there is none, throws an error that is
 * shown to the user.
 */
export function* requireRoleKey(): Flow<string> {
  const roleKey = yield* select(StoreSelectors.getUserGroupExtId);
  if (roleKey) return roleKey;
  const roles = yield* select(StoreSelectors.getUserGroupRoles);
  throw roles.length ? NO_ROLE_ERROR : ROLES_LOADING_ERROR;
}

/**
 * Returns the file to add to the open answer, or undefined if there is nothing to add. `roleKey` is the role in which
 * the file was picked. Preparing a video takes time, and the user may have switched to another role by then. In this
 * case, `saveForOldRole` adds the file to the stored answer of the old role. Without an old role, the file is dropped.
 */
export function* prepareAnswerFile(
  pickedFile: AttachmentFile,
  files: Attachment[],
  roleKey: string | null,
  saveForOldRole: (roleKey: string, attachment: Attachment) => void,
): Flow<AttachmentFile | undefined> {
  const existingFiles = files.map(({ file }) => file);
  const preparedFile = (yield* isCurrentRole(roleKey))
    ? yield* call(prepareFile, pickedFile, existingFiles)
    : pickedFile;
  if (!preparedFile || (yield* isCurrentRole(roleKey))) return preparedFile;
  if (roleKey) saveInBackground(() => saveForOldRole(roleKey, { id: null, file: preparedFile }));
  return undefined;
}

/**
 * Saves a record (with `saveRecord`) and the job that sends it in one transaction, and waits until both are on the
 * disk. Also deletes the draft that the record was made from.
 */
export function* saveWithJob(
  job?: NewRecord<'BgTask'>,
  saveRecord = () => {},
  requestKey = '',
): Flow {
  const draftKey = yield* select(StoreSelectors.getDraftKey, requestKey);
  yield* saveAndFlush(() =>
    Database.inTransaction(() => {
      saveRecord();
      if (requestKey) deleteSavedDraft(draftKey);
      if (job) Database.insertEntity('BgTask', job);
    }),
  );
}

const WILL_BE_SENT_MESSAGE = 'Answer will be submitted when connection is restored';

/** Starts the job queue. If the app is offline, shows `message`, unless `hidesToast` is true. */
export function* sendQueuedJobs(hidesToast = false, message = WILL_BE_SENT_MESSAGE): Flow {
  if (!hidesToast && !(yield* select(StoreSelectors.getAppIsOnline)))
    ToastHelper.showInfo('Offline', message);
  yield* put(ActionCreators.appProcessBgJobs());
}

/** Starts the job queue after the user has removed a file, so that the file is removed from the server, too. */
export function* sendQueuedRemovals(hidesToast = false): Flow {
  yield* call(Database.waitUntilFlushed);
  yield* sendQueuedJobs(
    hidesToast,
    'Attachment will be removed from server when connection is restored',
  );
}
