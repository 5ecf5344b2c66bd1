// Journal entries, and learners' reflections on lessons. The app sends both to the same path. Only a reflection has a
// `phaseId`.

import * as is from '../guards.ts';
import {
  checkFields,
  HttpError,
  numberParam,
  type RoleRequest,
  readUpload,
  roleRoute,
  type ServiceRequest,
} from '../routes.ts';
import type { JournalRecord } from '../sample/journals.ts';

const attachmentsOfType = ({ attachments }: JournalRecord, type: number) =>
  attachments.filter(({ MediaType }) => MediaType === type);

const withAttachmentLists = (
  { role: _role, attachments: _files, ...entry }: JournalRecord,
  record: JournalRecord,
) => ({
  ...entry,
  ImageAttachments: attachmentsOfType(record, 2),
  AudioAttachments: attachmentsOfType(record, 3),
  VideoAttachments: attachmentsOfType(record, 4),
  DocumentAttachments: attachmentsOfType(record, 5),
});
const entryReply = (entry: JournalRecord) => withAttachmentLists(entry, entry);

const ownEntries = ({ state, role }: RoleRequest) =>
  state.journals.filter((each) => each.role === role.ExtId);

const entryFields = {
  ExtId: is.text,
  Name: is.text,
  Content: is.text,
  JournalDate: is.date,
  AnsweredDate: is.date,
  ContentText: is.text,
  ContentMarkdown: is.text,
  LitstOfEquations: is.optional(is.list),
};

/**
 * Updates the entry `existing`, or creates an entry if it is undefined. Changes older than the saved text are ignored.
 */
function saveEntry(
  request: RoleRequest,
  existing: JournalRecord | undefined,
  changes: Partial<JournalRecord>,
) {
  if (!existing) request.state.lastId += 1;
  const entry = existing ?? {
    Id: request.state.lastId,
    ExtId: '',
    role: request.role.ExtId,
    attachments: [],
  };
  if (!existing) request.state.journals.push(entry);
  const isOlder = Date.parse(changes.AnsweredDate ?? '') < Date.parse(entry.AnsweredDate ?? '');
  if (!isOlder) Object.assign(entry, changes);
  return entryReply(entry);
}

function saveReflection(request: RoleRequest) {
  const input = checkFields(request.body, {
    phaseId: is.number,
    content: is.text,
    AnsweredDate: is.date,
    sessionId: is.optional(is.number),
    id: is.optional(is.number),
  });
  const SessionId = input.sessionId ?? 0;
  const existing = ownEntries(request).find(
    (entry) => entry.LePhaseId === input.phaseId && (entry.SessionId ?? 0) === SessionId,
  );
  return saveEntry(request, existing, {
    LePhaseId: input.phaseId,
    SessionId,
    Content: input.content,
    AnsweredDate: input.AnsweredDate,
  });
}

const toEquations = (input: unknown[] | null | undefined) => (input ?? []).filter(is.record);

async function attachFile(request: RoleRequest) {
  const { fields, file, MediaType } = readUpload(request);
  const entry = ownEntries(request).find(({ Id }) => Id === Number(fields.journalId));
  if (!entry) throw new HttpError(404, { Message: 'The journal entry does not exist.' });
  const Id = Date.now();
  entry.attachments.push({ Id, MediaType, ImagePath: await request.saveFile('journal', file) });
  return Id;
}

const isReflection = ({ body }: ServiceRequest) => is.record(body) && 'phaseId' in body;

export const journalRoutes = [
  roleRoute('GET /journals', (request) =>
    ownEntries(request)
      .filter(({ LePhaseId }) => !LePhaseId)
      .map(entryReply),
  ),
  roleRoute('POST /journal', (request) => {
    if (isReflection(request)) return saveReflection(request);
    const {
      ContentText: _contentText,
      ContentMarkdown: _contentMarkdown,
      ...input
    } = checkFields(request.body, entryFields);
    // Don't create an entry twice: if a reply was lost, the app sends the entry again.
    const existing = ownEntries(request).find(({ ExtId }) => ExtId === input.ExtId);
    return saveEntry(request, existing, {
      ...input,
      LitstOfEquations: toEquations(input.LitstOfEquations),
    });
  }),
  roleRoute('PUT /journal', (request) => {
    const {
      ContentText: _contentText,
      ContentMarkdown: _contentMarkdown,
      ...input
    } = checkFields(request.body, {
      ...entryFields,
      Id: is.number,
    });
    const existing = ownEntries(request).find(
      ({ Id, ExtId }) => Id === input.Id || ExtId === input.ExtId,
    );
    if (!existing) throw new HttpError(404, { Message: 'The journal entry does not exist.' });
    return saveEntry(request, existing, {
      ...input,
      Id: existing.Id,
      LitstOfEquations: toEquations(input.LitstOfEquations),
    });
  }),
  roleRoute('DELETE /journal/:id', (request) => {
    const ExtId = request.query.get('extId');
    const deleted = ownEntries(request).find(
      (entry) => entry.Id === numberParam(request, 'id') || entry.ExtId === ExtId,
    );
    request.state.journals = request.state.journals.filter((entry) => entry !== deleted);
    return '';
  }),
  roleRoute('POST /journal/attachment', attachFile),
  roleRoute('DELETE /journal/attachment/:id', (request) => {
    for (const entry of ownEntries(request)) {
      entry.attachments = entry.attachments.filter(({ Id }) => Id !== numberParam(request, 'id'));
    }
    return '';
  }),
];
