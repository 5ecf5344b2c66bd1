import type { Step } from '../../App/storage/records.ts';
import { denied, fields, id, inRole, Refusal, type RoleCall, upload, WireFault } from '../calls.ts';
import * as is from '../kinds.ts';
import { lessons } from '../sample/lessons.ts';
import { type AnswerRecord, LEARNER, type TimerRecord } from '../sample/library.ts';
import { hubsOf, NO_DATE, questionsOf, worth } from './lessons.ts';

/** Answers are accepted for this long after a timer has ended: the app then sends the answer by itself, a bit late. */
const GRACE = 30_000;

/** The services write the times of timers in UTC, but without the "Z", and with seven decimals. */
const timerTime = (ms: number) => new Date(ms).toISOString().replace('Z', '0000');
const readTimerTime = (time: string) => Date.parse(`${time.slice(0, 23)}Z`);

const membership = (call: RoleCall, SessionId: number) =>
  hubsOf(call).find(({ hub, member }) => hub.Id === SessionId && member.UserType === LEARNER);

function learnerOf(call: RoleCall, SessionId: number) {
  const found = membership(call, SessionId);
  if (!found) throw new Refusal(403, { Message: 'Only learners of the hub hand in work here.' });
  return { hub: found.hub, SUID: found.member.Id };
}

/** The id of a question is 1000 times that of its lesson, plus a counter. */
function findQuestion(QuestionId: number) {
  const le = lessons.get(Math.floor(QuestionId / 1000));
  return { le, question: questionsOf(le).find(({ Id }) => Id === QuestionId) };
}

/** Returns the points for a multiple-choice answer; undefined for other answers, which an educator marks. */
function judge(question: Step | undefined, answer: string) {
  if (!question?.MCQ) return undefined;
  let chosen: unknown;
  try {
    chosen = JSON.parse(answer);
  } catch {
    throw new WireFault('"Answer" of a multiple-choice question must be a JSON text');
  }
  const picked = new Set(
    (is.list(chosen) ? chosen : []).flatMap((choice) =>
      is.record(choice) && choice.selected === true ? [choice.Id] : [],
    ),
  );
  const right = question.MCQ.Choices?.every(
    (choice) => picked.has(choice.Id) === (choice.IsCorrectAnswer === true),
  );
  return right ? worth(question) : 0;
}

const isFor = (SUID: number, QuestionId: number) => (answer: AnswerRecord) =>
  answer.SUID === SUID && answer.QuestionId === QuestionId;

const reply = (LeId: number, answer: Partial<AnswerRecord>) => ({
  LeId,
  QuestionId: answer.QuestionId,
  Answer: answer.SessionResultAnswer,
  Points: answer.Points,
  MaxPoints: answer.MaxPoints,
  AnsweredDate: answer.AnsweredDate,
  CommentedDate: answer.CommentedDate || NO_DATE,
  SessionAttachment: answer.SessionAttachment ?? [],
});

function submit(call: RoleCall) {
  const given = fields(call.body, {
    SessionId: is.number,
    QuestionId: is.number,
    Answer: is.text,
    StartTime: is.optional(is.text),
    EndTime: is.optional(is.text),
    AnsweredDate: is.date,
    LitstOfEquations: is.optional(is.list),
  });
  const { SessionId, QuestionId, AnsweredDate } = given;
  const { le, question } = findQuestion(QuestionId);
  const LeId = le?.Id ?? 0;
  const Points = judge(question, given.Answer);
  const answer = {
    QuestionId,
    SessionResultAnswer: given.Answer,
    AnsweredDate,
    Points: Points ?? 0,
    MaxPoints: worth(question),
  };
  // Session 0 is the user's own copy of the lesson, outside of any hub. Its answers are stored only on the device.
  if (SessionId === 0) return reply(LeId, answer);

  const { hub, SUID } = learnerOf(call, SessionId);
  const link = hub.lessons.find((each) => each.LeId === LeId);
  if (!question || !link) throw new Refusal(404, { Message: 'This hub has no such question.' });
  // Compare the deadline with the time at which the answer was written: an offline device may send it days later.
  const at = Date.parse(AnsweredDate);
  const closed = link.DeadlineDate && !link.IsAllowedLateSubmission;
  if (closed && at > Date.parse(link.DeadlineDate ?? '')) {
    throw new Refusal(400, { Message: 'The Le got Expired. you cannot submit the answer.' });
  }
  const timer = call.state.timers.find(
    (each) =>
      each.SUID === SUID &&
      each.LeId === LeId &&
      (each.QuestionId === 0 || each.QuestionId === QuestionId),
  );
  if (timer && at > readTimerTime(timer.EndTime) + GRACE) {
    throw new Refusal(400, { Message: 'The time is expired. You cannot save this answer' });
  }

  const { answers } = call.state;
  const before = answers.find(isFor(SUID, QuestionId));
  // Ignore an answer that was sent twice, or that is older than one from another device.
  if (before && Date.parse(before.AnsweredDate ?? '') >= at) return reply(LeId, before);
  const stored: AnswerRecord = {
    SRID: before?.SRID ?? Math.max(0, ...answers.map(({ SRID }) => SRID)) + 1,
    SUID,
    SessionId,
    LeId,
    ...answer,
    CommentedDate: '',
    LitstOfEquations: (given.LitstOfEquations ?? []).filter(is.record),
    SessionAttachment: before?.SessionAttachment ?? [],
    SessionAttachmentTeacher: before?.SessionAttachmentTeacher ?? [],
    ...(Points === undefined
      ? {}
      : { comment: { Comment: '', Result: Points > 0 ? 1 : 0, IsSystemComment: true } }),
  };
  call.state.answers = [...answers.filter((each) => each !== before), stored];
  return reply(LeId, stored);
}

async function attach(call: RoleCall) {
  const { given, file, MediaType } = upload(call);
  const { SUID } = learnerOf(call, Number(given.sessionId));
  const answer = call.state.answers.find(isFor(SUID, Number(given.questionId)));
  if (!answer) throw new Refusal(404, { Message: 'The answer does not exist.' });
  const Id = Date.now();
  const attachment = { Id, MediaType, ImagePath: await call.keep('answers', file) };
  answer.SessionAttachment = [...(answer.SessionAttachment ?? []), attachment];
  return { Id, ImagePath: attachment.ImagePath };
}

/** Starts a timer. If it was started before, returns it unchanged. */
function start(
  call: RoleCall,
  SessionId: number,
  LeId: number,
  QuestionId: number,
  begun: string,
  seconds: number,
) {
  const { SUID } = learnerOf(call, SessionId);
  const known = call.state.timers.find(
    (timer) => timer.SUID === SUID && timer.LeId === LeId && timer.QuestionId === QuestionId,
  );
  if (known) return timerReply(known);
  const from = Date.parse(begun);
  const timer: TimerRecord = {
    SUID,
    SessionId,
    LeId,
    QuestionId,
    StartTime: timerTime(from),
    EndTime: timerTime(from + seconds * 1000),
  };
  call.state.timers.push(timer);
  return timerReply(timer);
}
const timerReply = ({ StartTime, EndTime }: TimerRecord) => ({
  StartTime,
  EndTime,
  // Not `Date.now()`: in some tests the app runs in the same process with a wrong `Date`, but the server's time must be
  // right.
  CurrentServerTime: timerTime(performance.timeOrigin + performance.now()),
});

const lessonTimer = (call: RoleCall, SessionId: number, LeId: number) => {
  const SUID = membership(call, SessionId)?.member.Id;
  return call.state.timers.find(
    (timer) => timer.SUID === SUID && timer.LeId === LeId && timer.QuestionId === 0,
  );
};

/** Educators' comments on the user's answers, grouped by hub and lesson. Lessons without comments are left out. */
function comments(call: RoleCall) {
  return hubsOf(call)
    .filter(({ member }) => member.UserType === LEARNER)
    .flatMap(({ hub, member }) =>
      hub.lessons.map(({ LeId }) => ({
        LeId,
        SessionUserId: member.Id,
        Comment: '',
        SessionId: hub.Id,
        SessionComments: call.state.answers.flatMap((answer) =>
          answer.SUID === member.Id && answer.LeId === LeId && answer.comment
            ? {
                ...answer.comment,
                SUID: member.Id,
                SessionId: hub.Id,
                LeId,
                QuestionId: answer.QuestionId,
                Question: findQuestion(answer.QuestionId).question?.Question ?? '',
              }
            : [],
        ),
      })),
    )
    .filter(({ SessionComments }) => SessionComments.length > 0);
}

export const answerRoutes = [
  inRole('POST /session/result', submit),
  inRole('GET /sessions/sessionresults/mobile/:le/:session', (call) => {
    if (call.params.session === 'null') return [];
    const SUID = membership(call, id(call, 'session'))?.member.Id;
    return call.state.answers
      .filter((answer) => answer.SUID === SUID && answer.LeId === id(call, 'le'))
      .map(({ comment: _comment, ...answer }) => ({
        ...answer,
        CommentedDate: answer.CommentedDate || NO_DATE,
      }));
  }),
  inRole('POST /session/attachment', attach),
  inRole('DELETE /session/attachment/:id', (call) => {
    for (const { SUID, SessionAttachment } of call.state.answers) {
      const attachment = SessionAttachment?.find(({ Id }) => Id === id(call, 'id'));
      if (!attachment) continue;
      if (!hubsOf(call).some(({ member }) => member.Id === SUID)) throw denied();
      attachment.IsDelete = true;
    }
    return '';
  }),

  inRole('POST /session/StartIndividualMCQ', (call) => {
    const given = fields(call.body, {
      SessionId: is.number,
      QuestionId: is.number,
      StartTime: is.date,
    });
    const { le, question } = findQuestion(given.QuestionId);
    const seconds = question?.MCQ?.Time ?? 0;
    return start(call, given.SessionId, le?.Id ?? 0, given.QuestionId, given.StartTime, seconds);
  }),
  inRole('POST /session/StartOveralLE', (call) => {
    const given = fields(call.body, { SessionId: is.number, LeId: is.number, StartTime: is.date });
    const minutes = lessons.get(given.LeId)?.TimeRequired ?? 0;
    return start(call, given.SessionId, given.LeId, 0, given.StartTime, minutes * 60);
  }),
  inRole('POST /session/EndOveralLE', (call) => {
    const given = fields(call.body, { SessionId: is.number, LeId: is.number, EndTime: is.date });
    const timer = lessonTimer(call, given.SessionId, given.LeId);
    if (!timer) throw new Refusal(400, { Message: 'The LE was not started.' });
    const end = Math.min(Date.parse(given.EndTime), readTimerTime(timer.EndTime));
    timer.EndTime = timerTime(end);
    return timerReply(timer);
  }),
  inRole('GET /sessions/GetIndividualStartTimesForLE/mobile/:le/:session', (call) => {
    const SUID = membership(call, id(call, 'session'))?.member.Id;
    return call.state.timers
      .filter((timer) => timer.SUID === SUID && timer.LeId === id(call, 'le') && timer.QuestionId)
      .map(({ QuestionId, SessionId, StartTime, EndTime }) => ({
        QuestionId,
        SessionId,
        StartTime,
        EndTime,
      }));
  }),
  inRole('GET /sessions/GetSessionLeTimer', (call) => {
    const timer = lessonTimer(
      call,
      Number(call.query.get('sessionId')),
      Number(call.query.get('LeId')),
    );
    if (!timer) throw new Refusal(404, { Message: 'The LE was not started.' });
    return timerReply(timer);
  }),

  inRole('GET /sessions/comments', comments),
  inRole('GET /session/comments', (call) =>
    comments(call).filter(
      ({ SessionId, LeId }) =>
        SessionId === Number(call.query.get('sId')) && LeId === Number(call.query.get('leId')),
    ),
  ),
];
