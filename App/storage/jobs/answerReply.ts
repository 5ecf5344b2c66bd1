import { Database } from '../Database';
import {
  JOB_TYPE_ANSWER_ATTACHMENT_UPLOAD,
  JOB_TYPE_ANSWER_REMOVE_ATTACHMENT,
  type JOB_TYPE_ANSWER_UPSERT,
  type JobOf,
} from '../JobTypes';
import { fromJson, toJson } from '../json';
import type { ServerAttachment, SubmittedAnswer } from '../records';
import type { Answer } from '../StoredRecords';
import type { AnswerSubmission, Attachment } from '../submissions';
import { queueFiles, settledFiles } from './fileJobs';
import { MOST_FILES, toLocalAttachments } from './uploads';

/** A text without an offset is the server's, in UTC. */
const instant = (date: string) =>
  Date.parse(/(?:Z|[+-]\d\d:?\d\d)$/.test(date) ? date : `${date}Z`) || 0;

const FILES = [JOB_TYPE_ANSWER_ATTACHMENT_UPLOAD, JOB_TYPE_ANSWER_REMOVE_ATTACHMENT] as const;

/** The answer's files as the server tells them. */
export const filesOnServer = (
  files: ServerAttachment[] = [],
  sessionId: number,
  questionId: number,
  roleKey: string,
) =>
  settledFiles(
    files,
    FILES,
    (each) => each.sessionId === sessionId && each.questionId === questionId,
    roleKey,
  );

/** Those that are not here: they came from another device. */
function filesFromElsewhere(onServer: ServerAttachment[], known: Attachment[]) {
  const ids = new Set(known.map(({ id }) => id));
  const paths = new Set(known.map(({ file }) => file.uri));
  return toLocalAttachments(
    onServer.filter(
      ({ Id, ImagePath = '' }) =>
        !ids.has(Id) &&
        !paths.has(encodeURI(ImagePath)) &&
        !paths.has(encodeURIComponent(ImagePath)),
    ),
  );
}

/** Whether the learner has gone on since: then the text, the equations and the new files are theirs. */
const isNewer = (row: Answer, files: Attachment[], sent: AnswerSubmission) =>
  row.answer !== sent.answer ||
  row.LitstOfEquations !== toJson(sent.LitstOfEquations ?? []) ||
  files.some(({ id, file }) => !id && !sent.files.some((each) => each.file.uri === file.uri));

/**
 * Stores what the server answered, queues the new files and ends the job, all or nothing: whenever the app is killed, no
 * reply is applied twice and no file is forgotten.
 */
export function keepReply(
  job: JobOf<typeof JOB_TYPE_ANSWER_UPSERT>,
  told: SubmittedAnswer,
  sentFiles: Attachment[],
) {
  const { data: sent, createdBy } = job;
  const { sessionId, questionId } = sent;
  const id = Database.getAnswerPK(createdBy, sessionId, questionId);
  const row = Database.fetchEntity('Answer', id);
  // An older row was read from the server before it had this answer.
  const held = row && instant(row.answeredDate) >= instant(sent.answeredDate) ? row : undefined;
  const tooLarge = sentFiles.filter(({ file }) => file.isTooLarge);
  const files = (fromJson(held?.attachments) ?? sent.files).map(
    (each) => tooLarge.find(({ file }) => file.uri === each.file.uri) ?? each,
  );
  const elsewhere = filesFromElsewhere(
    filesOnServer(told.SessionAttachment, sessionId, questionId, createdBy),
    files,
  );
  const marks = {
    Points: told.Points,
    MaxPoints: told.MaxPoints,
    commentedDate: told.CommentedDate ?? row?.commentedDate,
  };

  if (held && isNewer(held, files, sent)) {
    Database.updateEntity('Answer', {
      id,
      ...marks,
      attachments: toJson([...files, ...elsewhere]),
      submitted: true,
    });
  } else {
    // Written on another device: only that beats what was sent from here.
    const isLater = instant(told.AnsweredDate ?? '') > instant(sent.answeredDate);
    const answer = {
      ...sent,
      ...marks,
      answer: (isLater && told.Answer) || sent.answer,
      answeredDate: told.AnsweredDate ?? sent.answeredDate,
      files: [...files, ...elsewhere],
      submitted: true,
      edited: false,
    };
    Database.updateEntity('Answer', Database.newAnswer(answer, createdBy));
  }

  const uploads = queueUploads({ ...sent, leId: told.LeId }, files, createdBy);
  Database.deleteListEntity('BgTask', [{ id: job.id }]);
  const answer = Database.fetchEntity('Answer', id);
  return { answer, uploads, elsewhere };
}

/** Answers how many files are on their way, or that there are too many. */
function queueUploads(
  sent: AnswerSubmission,
  files: Attachment[],
  createdBy: string,
): number | 'tooMany' {
  const { sessionId } = sent;
  // What an earlier answer has sent, or what was taken out since, does not go.
  const fresh = files.filter(
    ({ id, file }) =>
      !id && !file.isTooLarge && sent.files.some((each) => each.file.uri === file.uri),
  );
  if (sessionId <= 0) return 0;
  if (fresh.length > MOST_FILES) return 'tooMany';
  return queueFiles(
    JOB_TYPE_ANSWER_ATTACHMENT_UPLOAD,
    fresh,
    (...file) => Database.newUploadAnswerAttachmentJob(sent, ...file, createdBy),
    createdBy,
  );
}
