// How the services' replies are read: once, where they come in. Nobody behind this has to ask again.

const isList = (data: unknown): data is unknown[] => Array.isArray(data);
export const isRecord = (data: unknown): data is Record<string, unknown> =>
  typeof data === 'object' && data !== null && !isList(data);

/** Where there is no date, the services write the first moment of year 1. */
const NO_DATE = /^0001-01-01(T00:00(:00(\.0+)?)?(Z|[+-]00:?00)?)?$/;
const isNothing = (value: unknown) =>
  value === null || (typeof value === 'string' && value.startsWith('0001') && NO_DATE.test(value));

/** Fields that hold lists, in whatever record. Anything else in their place is none. */
const LISTS = new Set(
  `Accounts Children Groups GroupClaims UserClaims Roles roles Sitemaps Phases Steps SessionLinks
  Choices SchoolLevels Syllabi Folders LEs SessionComments LitstOfEquations PlanItems m_Item1
  AssessmentTasks AssessmentAttachments SessionAttachment SessionAttachmentTeacher
  ImageAttachments AudioAttachments VideoAttachments DocumentAttachments
  topics tags users files blockUserFromChat`.split(/\s+/),
);

/** The forum's ids are texts, though some of its replies write them as numbers: so one is equal to the other. */
const TEXT_IDS = new Set(['id', 'topic_Id', 'post_Id', 'membershipUser_Id']);

/** What stands for nothing is left out, of records as of lists. Replies may have megabytes: hence the plain loops. */
function withoutNothing(value: unknown): unknown {
  if (isList(value)) {
    const list = [];
    for (const entry of value) if (!isNothing(entry)) list.push(withoutNothing(entry));
    return list;
  }
  if (!isRecord(value)) return value;
  const record: Record<string, unknown> = {};
  for (const [name, field] of Object.entries(value))
    if (typeof field === 'number' && TEXT_IDS.has(name)) record[name] = String(field);
    else if (!isNothing(field) && (isList(field) || !LISTS.has(name)))
      record[name] = withoutNothing(field);
  return record;
}

/** The JSON value of a body, or its text when it is none. As with `JSON.parse`, the caller knows what it is. */
export const decode: typeof JSON.parse = (text) => {
  try {
    return text === '' ? null : withoutNothing(JSON.parse(text));
  } catch {
    return text;
  }
};

/** What a client counts on. Nothing, false and 0 say that there is none; no list is an empty one, though. */
const KINDS = {
  list: (data: unknown) => data === null || isList(data),
  record: (data: unknown) => !data || isRecord(data),
  /** A number, an id, a yes or a no: nothing that speaks to people. */
  word: (data: unknown) =>
    typeof data === 'string' ? /^(\S*\d\S*)?$/.test(data) : Object(data) !== data,
  /** That it is done, in whatever words. */
  done: () => true,
  tokens: (data: unknown) => isRecord(data) && typeof data.access_token === 'string',
  /** The status alone counts: what is said besides ("Please look into your mail") is no refusal. */
  notice: () => true,
};
export type Kind = keyof typeof KINDS;

/** Whatever the status, another kind of answer comes from somebody else: a filter, say. */
export const isKind = (data: unknown, kind?: Kind) => !kind || KINDS[kind](data);

/** `send.list(…)`, `send.record(…)` and `send.word(…)` take only what they are called after. */
export const byKind = <Send extends object>(make: (wants?: Kind) => Send) =>
  Object.assign(make(), {
    list: make('list'),
    record: make('record'),
    word: make('word'),
    notice: make('notice'),
  });

const isMereReason = (data: unknown) =>
  isRecord(data) && typeof data.Message === 'string' && Object.keys(data).length === 1;

/** Some refusals come with status 200: a reason and nothing else, or a plain `false` to what was to be done. */
export const isNo = (data: unknown, kind?: Kind) =>
  kind !== 'notice' && (isMereReason(data) || (kind === 'done' && data === false));

/**
 * For a request that is to bring something. The services answer nothing, false or 0 when they have not done it, and a reply
 * that brings nothing has done nothing.
 */
export const broughtBy = <Data>(
  reply: { ok: true; data: Data | null } | { ok: false },
): NonNullable<Data> | undefined => (reply.ok && reply.data) || undefined;
