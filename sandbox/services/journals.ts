// Journal entries and learners' reflections on lessons. The app sends both to one address; reflections have a
// `phaseId`.
import {
  type Call,
  checkFields,
  HttpError,
  numberParam,
  type RoleCall,
  readUpload,
  roleRoute,
} from '../calls.ts';
import * as is from '../guards.ts';
import type { JournalRecord } from '../sample/journals.ts';

const attachmentsOfType = ({ attachments }: JournalRecord, type: number) =>
  attachments.filter(({ MediaType }) => MediaType === type);

const shown = (
  { role: _role, attachments: _files, ...entry }: JournalRecord,
  all: JournalRecord,
) => ({
  ...entry,
  ImageAttachments: attachmentsOfType(all, 2),
  AudioAttachments: attachmentsOfType(all, 3),
  VideoAttachments: attachmentsOfType(all, 4),
  DocumentAttachments: attachmentsOfType(all, 5),
});
const entryReply = (entry: JournalRecord) => shown(entry, entry);

const ownEntries = ({ state, role }: RoleCall) =>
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

/** Changes the entry `known`, or creates one. A change that is older than the saved text is ignored. */
function saveEntry(
  call: RoleCall,
  existing: JournalRecord | undefined,
  change: Partial<JournalRecord>,
) {
  if (!existing) call.state.lastId += 1;
  const entry = existing ?? {
    Id: call.state.lastId,
    ExtId: '',
    role: call.role.ExtId,
    attachments: [],
  };
  if (!existing) call.state.journals.push(entry);
  const older = Date.parse(change.AnsweredDate ?? '') < Date.parse(entry.AnsweredDate ?? '');
  if (!older) Object.assign(entry, change);
  return entryReply(entry);
}

function saveReflection(call: RoleCall) {
  const input = checkFields(call.body, {
    phaseId: is.number,
    content: is.text,
    AnsweredDate: is.date,
    sessionId: is.optional(is.number),
    id: is.optional(is.number),
  });
  const SessionId = input.sessionId ?? 0;
  const existing = ownEntries(call).find(
    (entry) => entry.LePhaseId === input.phaseId && (entry.SessionId ?? 0) === SessionId,
  );
  return saveEntry(call, existing, {
    LePhaseId: input.phaseId,
    SessionId,
    Content: input.content,
    AnsweredDate: input.AnsweredDate,
  });
}

const equations = (input: unknown[] | null | undefined) => (input ?? []).filter(is.record);

async function attachFile(call: RoleCall) {
  const { given: input, file, MediaType } = readUpload(call);
  const entry = ownEntries(call).find(({ Id }) => Id === Number(input.journalId));
  if (!entry) throw new HttpError(404, { Message: 'The journal entry does not exist.' });
  const Id = Date.now();
  entry.attachments.push({ Id, MediaType, ImagePath: await call.saveFile('journal', file) });
  return Id;
}

const isReflection = ({ body }: Call) => is.record(body) && 'phaseId' in body;

export const journalRoutes = [
  roleRoute('GET /journals', (call) =>
    ownEntries(call)
      .filter(({ LePhaseId }) => !LePhaseId)
      .map(entryReply),
  ),
  roleRoute('POST /journal', (call) => {
    if (isReflection(call)) return saveReflection(call);
    const {
      ContentText: _html,
      ContentMarkdown: _same,
      ...input
    } = checkFields(call.body, entryFields);
    // If the reply was lost, the app sends the entry again. Don't create it twice.
    const existing = ownEntries(call).find(({ ExtId }) => ExtId === input.ExtId);
    return saveEntry(call, existing, {
      ...input,
      LitstOfEquations: equations(input.LitstOfEquations),
    });
  }),
  roleRoute('PUT /journal', (call) => {
    const {
      ContentText: _html,
      ContentMarkdown: _same,
      ...input
    } = checkFields(call.body, {
      ...entryFields,
      Id: is.number,
    });
    const existing = ownEntries(call).find(
      ({ Id, ExtId }) => Id === input.Id || ExtId === input.ExtId,
    );
    if (!existing) throw new HttpError(404, { Message: 'The journal entry does not exist.' });
    return saveEntry(call, existing, {
      ...input,
      Id: existing.Id,
      LitstOfEquations: equations(input.LitstOfEquations),
    });
  }),
  roleRoute('DELETE /journal/:id', (call) => {
    const ExtId = call.query.get('extId');
    const deleted = ownEntries(call).find(
      (entry) => entry.Id === numberParam(call, 'id') || entry.ExtId === ExtId,
    );
    call.state.journals = call.state.journals.filter((entry) => entry !== deleted);
    return '';
  }),
  roleRoute('POST /journal/attachment', attachFile),
  roleRoute('DELETE /journal/attachment/:id', (call) => {
    for (const entry of ownEntries(call)) {
      entry.attachments = entry.attachments.filter(({ Id }) => Id !== numberParam(call, 'id'));
    }
    return '';
  }),
];
