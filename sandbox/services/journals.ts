// Journal entries, and learners' reflections on lessons. The app sends both to the same address; only a reflection has
// a `phaseId`.
import { type Call, fields, id, inRole, Refusal, type RoleCall, upload } from '../calls.ts';
import * as is from '../kinds.ts';
import type { JournalRecord } from '../sample/journals.ts';

const ofType = ({ attachments }: JournalRecord, type: number) =>
  attachments.filter(({ MediaType }) => MediaType === type);

const shown = (
  { role: _role, attachments: _files, ...entry }: JournalRecord,
  all: JournalRecord,
) => ({
  ...entry,
  ImageAttachments: ofType(all, 2),
  AudioAttachments: ofType(all, 3),
  VideoAttachments: ofType(all, 4),
  DocumentAttachments: ofType(all, 5),
});
const show = (entry: JournalRecord) => shown(entry, entry);

const own = ({ state, role }: RoleCall) =>
  state.journals.filter((each) => each.role === role.ExtId);

const content = {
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
function write(call: RoleCall, known: JournalRecord | undefined, change: Partial<JournalRecord>) {
  if (!known) call.state.lastId += 1;
  const entry = known ?? {
    Id: call.state.lastId,
    ExtId: '',
    role: call.role.ExtId,
    attachments: [],
  };
  if (!known) call.state.journals.push(entry);
  const older = Date.parse(change.AnsweredDate ?? '') < Date.parse(entry.AnsweredDate ?? '');
  if (!older) Object.assign(entry, change);
  return show(entry);
}

function reflect(call: RoleCall) {
  const given = fields(call.body, {
    phaseId: is.number,
    content: is.text,
    AnsweredDate: is.date,
    sessionId: is.optional(is.number),
    id: is.optional(is.number),
  });
  const SessionId = given.sessionId ?? 0;
  const known = own(call).find(
    (entry) => entry.LePhaseId === given.phaseId && (entry.SessionId ?? 0) === SessionId,
  );
  return write(call, known, {
    LePhaseId: given.phaseId,
    SessionId,
    Content: given.content,
    AnsweredDate: given.AnsweredDate,
  });
}

const equations = (given: unknown[] | null | undefined) => (given ?? []).filter(is.record);

async function attach(call: RoleCall) {
  const { given, file, MediaType } = upload(call);
  const entry = own(call).find(({ Id }) => Id === Number(given.journalId));
  if (!entry) throw new Refusal(404, { Message: 'The journal entry does not exist.' });
  const Id = Date.now();
  entry.attachments.push({ Id, MediaType, ImagePath: await call.keep('journal', file) });
  return Id;
}

const isReflection = ({ body }: Call) => is.record(body) && 'phaseId' in body;

export const journalRoutes = [
  inRole('GET /journals', (call) =>
    own(call)
      .filter(({ LePhaseId }) => !LePhaseId)
      .map(show),
  ),
  inRole('POST /journal', (call) => {
    if (isReflection(call)) return reflect(call);
    const { ContentText: _html, ContentMarkdown: _same, ...given } = fields(call.body, content);
    // If the reply was lost, the app sends the entry again. Don't create it twice.
    const known = own(call).find(({ ExtId }) => ExtId === given.ExtId);
    return write(call, known, { ...given, LitstOfEquations: equations(given.LitstOfEquations) });
  }),
  inRole('PUT /journal', (call) => {
    const {
      ContentText: _html,
      ContentMarkdown: _same,
      ...given
    } = fields(call.body, {
      ...content,
      Id: is.number,
    });
    const known = own(call).find(({ Id, ExtId }) => Id === given.Id || ExtId === given.ExtId);
    if (!known) throw new Refusal(404, { Message: 'The journal entry does not exist.' });
    return write(call, known, {
      ...given,
      Id: known.Id,
      LitstOfEquations: equations(given.LitstOfEquations),
    });
  }),
  inRole('DELETE /journal/:id', (call) => {
    const ExtId = call.query.get('extId');
    const gone = own(call).find((entry) => entry.Id === id(call, 'id') || entry.ExtId === ExtId);
    call.state.journals = call.state.journals.filter((entry) => entry !== gone);
    return '';
  }),
  inRole('POST /journal/attachment', attach),
  inRole('DELETE /journal/attachment/:id', (call) => {
    for (const entry of own(call)) {
      entry.attachments = entry.attachments.filter(({ Id }) => Id !== id(call, 'id'));
    }
    return '';
  }),
];
