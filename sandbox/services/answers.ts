import type { Step } from '../../App/storage/records.ts';
import * as is from '../guards.ts';
import {
  checkFields,
  HttpError,
  InvalidRequest,
  numberParam,
  type RoleRequest,
  readUpload,
  roleRoute,
  unauthorized,
} from '../routes.ts';
import { lessons } from '../sample/lessons.ts';
import { type AnswerRecord, LEARNER, type TimerRecord } from '../sample/library.ts';
import { hubsOf, maxPointsOf, NO_DATE, questionsOf } from './lessons.ts';

/** Answers are accepted for this long after the end of a timer, because the app sends them only when the timer ends. */
const LATE_ANSWER_MS = 30_000;

/** The services send the dates of timers in UTC, but without the "Z", and with seven decimals of a second. */
const formatTimerDate = (ms: number) => new Date(ms).toISOString().replace('Z', '0000');
const parseTimerDate = (time: string) => Date.parse(`${time.slice(0, 23)}Z`);

const findMembership = (request: RoleRequest, SessionId: number) =>
  hubsOf(request).find(({ hub, member }) => hub.Id === SessionId && member.UserType === LEARNER);

function requireLearner(request: RoleRequest, SessionId: number) {
  const found = findMembership(request, SessionId);
  if (!found) throw new HttpError(403, { Message: 'Only learners of the hub hand in work here.' });
  return { hub: found.hub, SUID: found.member.Id };
}

/** Finds a question by its id, which is the lesson's id times 1000, plus a counter. */
function findQuestion(QuestionId: number) {
  const le = lessons.get(Math.floor(QuestionId / 1000));
  return { le, question: questionsOf(le).find(({ Id }) => Id === QuestionId) };
}

/** Returns the points for a multiple-choice answer; undefined for all other answers, because an educator marks them. */
function gradeChoices(question: Step | undefined, answer: string) {
  if (!question?.MCQ) return undefined;
  let choices: unknown;
  try {
    choices = JSON.parse(answer);
  } catch {
    throw new InvalidRequest('"Answer" of a multiple-choice question must be a JSON text');
  }
  const selectedIds = new Set(
    (is.list(choices) ? choices : []).flatMap((choice) =>
      is.record(choice) && choice.selected === true ? [choice.Id] : [],
    ),
  );
  const isCorrect = question.MCQ.Choices?.every(
    (choice) => selectedIds.has(choice.Id) === (choice.IsCorrectAnswer === true),
  );
  return isCorrect ? maxPointsOf(question) : 0;
}

const isAnswerTo = (SUID: number, QuestionId: number) => (answer: AnswerRecord) =>
  answer.SUID === SUID && answer.QuestionId === QuestionId;

const answerReply = (LeId: number, answer: Partial<AnswerRecord>) => ({
  LeId,
  QuestionId: answer.QuestionId,
  Answer: answer.SessionResultAnswer,
  Points: answer.Points,
  MaxPoints: answer.MaxPoints,
  AnsweredDate: answer.AnsweredDate,
  CommentedDate: answer.CommentedDate || NO_DATE,
  SessionAttachment: answer.SessionAttachment ?? [],
});

function submitAnswer(request: RoleRequest) {
  const input = checkFields(request.body, {
    SessionId: is.number,
    QuestionId: is.number,
    Answer: is.text,
    StartTime: is.optional(is.text),
    EndTime: is.optional(is.text),
    AnsweredDate: is.date,
    LitstOfEquations: is.optional(is.list),
  });
  const { SessionId, QuestionId, AnsweredDate } = input;
  const { le, question } = findQuestion(QuestionId);
  const LeId = le?.Id ?? 0;
  const Points = gradeChoices(question, input.Answer);
  const answer = {
    QuestionId,
    SessionResultAnswer: input.Answer,
    AnsweredDate,
    Points: Points ?? 0,
    MaxPoints: maxPointsOf(question),
  };
  // Session 0 is the user's own copy of the lesson, outside of any hub. Answers in this copy are stored only on the
  // device.
  if (SessionId === 0) return answerReply(LeId, answer);

  const { hub, SUID } = requireLearner(request, SessionId);
  const hubLesson = hub.lessons.find((each) => each.LeId === LeId);
  if (!question || !hubLesson)
    throw new HttpError(404, { Message: 'This hub has no such question.' });
  // Compare the deadline with the time at which the answer was written, because an offline device may send it days
  // later.
  const answeredAt = Date.parse(AnsweredDate);
  const isClosed = hubLesson.DeadlineDate && !hubLesson.IsAllowedLateSubmission;
  if (isClosed && answeredAt > Date.parse(hubLesson.DeadlineDate ?? '')) {
    throw new HttpError(400, { Message: 'The Le got Expired. you cannot submit the answer.' });
  }
  const timer = request.state.timers.find(
    (each) =>
      each.SUID === SUID &&
      each.LeId === LeId &&
      (each.QuestionId === 0 || each.QuestionId === QuestionId),
  );
  if (timer && answeredAt > parseTimerDate(timer.EndTime) + LATE_ANSWER_MS) {
    throw new HttpError(400, { Message: 'The time is expired. You cannot save this answer' });
  }

  const { answers } = request.state;
  const existing = answers.find(isAnswerTo(SUID, QuestionId));
  // Ignore an answer that was sent twice, or that is older than one from another device.
  if (existing && Date.parse(existing.AnsweredDate ?? '') >= answeredAt)
    return answerReply(LeId, existing);
  const stored: AnswerRecord = {
    SRID: existing?.SRID ?? Math.max(0, ...answers.map(({ SRID }) => SRID)) + 1,
    SUID,
    SessionId,
    LeId,
    ...answer,
    CommentedDate: '',
    LitstOfEquations: (input.LitstOfEquations ?? []).filter(is.record),
    SessionAttachment: existing?.SessionAttachment ?? [],
    SessionAttachmentTeacher: existing?.SessionAttachmentTeacher ?? [],
    ...(Points === undefined
      ? {}
      : { comment: { Comment: '', Result: Points > 0 ? 1 : 0, IsSystemComment: true } }),
  };
  request.state.answers = [...answers.filter((each) => each !== existing), stored];
  return answerReply(LeId, stored);
}

async function attachFile(request: RoleRequest) {
  const { fields, file, MediaType } = readUpload(request);
  const { SUID } = requireLearner(request, Number(fields.sessionId));
  const answer = request.state.answers.find(isAnswerTo(SUID, Number(fields.questionId)));
  if (!answer) throw new HttpError(404, { Message: 'The answer does not exist.' });
  const Id = Date.now();
  const attachment = { Id, MediaType, ImagePath: await request.saveFile('answers', file) };
  answer.SessionAttachment = [...(answer.SessionAttachment ?? []), attachment];
  return { Id, ImagePath: attachment.ImagePath };
}

/** Starts a timer. If this timer was already started, returns it unchanged. */
function startTimer(
  request: RoleRequest,
  SessionId: number,
  LeId: number,
  QuestionId: number,
  startTime: string,
  seconds: number,
) {
  const { SUID } = requireLearner(request, SessionId);
  const existing = request.state.timers.find(
    (timer) => timer.SUID === SUID && timer.LeId === LeId && timer.QuestionId === QuestionId,
  );
  if (existing) return timerReply(existing);
  const startMs = Date.parse(startTime);
  const timer: TimerRecord = {
    SUID,
    SessionId,
    LeId,
    QuestionId,
    StartTime: formatTimerDate(startMs),
    EndTime: formatTimerDate(startMs + seconds * 1000),
  };
  request.state.timers.push(timer);
  return timerReply(timer);
}
const timerReply = ({ StartTime, EndTime }: TimerRecord) => ({
  StartTime,
  EndTime,
  // Don't use `Date.now()`, because some tests set a wrong `Date` for the app, which runs in the same process.
  CurrentServerTime: formatTimerDate(performance.timeOrigin + performance.now()),
});

const findLessonTimer = (request: RoleRequest, SessionId: number, LeId: number) => {
  const SUID = findMembership(request, SessionId)?.member.Id;
  return request.state.timers.find(
    (timer) => timer.SUID === SUID && timer.LeId === LeId && timer.QuestionId === 0,
  );
};

/** Returns the educators' comments on the user's answers, by hub and lesson. Lessons without comments are left out. */
function listComments(request: RoleRequest) {
  return hubsOf(request)
    .filter(({ member }) => member.UserType === LEARNER)
    .flatMap(({ hub, member }) =>
      hub.lessons.map(({ LeId }) => ({
        LeId,
        SessionUserId: member.Id,
        Comment: '',
        SessionId: hub.Id,
        SessionComments: request.state.answers.flatMap((answer) =>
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
  roleRoute('POST /session/result', submitAnswer),
  roleRoute('GET /sessions/sessionresults/mobile/:le/:session', (request) => {
    if (request.params.session === 'null') return [];
    const SUID = findMembership(request, numberParam(request, 'session'))?.member.Id;
    return request.state.answers
      .filter((answer) => answer.SUID === SUID && answer.LeId === numberParam(request, 'le'))
      .map(({ comment: _comment, ...answer }) => ({
        ...answer,
        CommentedDate: answer.CommentedDate || NO_DATE,
      }));
  }),
  roleRoute('POST /session/attachment', attachFile),
  roleRoute('DELETE /session/attachment/:id', (request) => {
    for (const { SUID, SessionAttachment } of request.state.answers) {
      const attachment = SessionAttachment?.find(({ Id }) => Id === numberParam(request, 'id'));
      if (!attachment) continue;
      if (!hubsOf(request).some(({ member }) => member.Id === SUID)) throw unauthorized();
      attachment.IsDelete = true;
    }
    return '';
  }),

  roleRoute('POST /session/StartIndividualMCQ', (request) => {
    const input = checkFields(request.body, {
      SessionId: is.number,
      QuestionId: is.number,
      StartTime: is.date,
    });
    const { le, question } = findQuestion(input.QuestionId);
    const seconds = question?.MCQ?.Time ?? 0;
    return startTimer(
      request,
      input.SessionId,
      le?.Id ?? 0,
      input.QuestionId,
      input.StartTime,
      seconds,
    );
  }),
  roleRoute('POST /session/StartOveralLE', (request) => {
    const input = checkFields(request.body, {
      SessionId: is.number,
      LeId: is.number,
      StartTime: is.date,
    });
    const minutes = lessons.get(input.LeId)?.TimeRequired ?? 0;
    return startTimer(request, input.SessionId, input.LeId, 0, input.StartTime, minutes * 60);
  }),
  roleRoute('POST /session/EndOveralLE', (request) => {
    const input = checkFields(request.body, {
      SessionId: is.number,
      LeId: is.number,
      EndTime: is.date,
    });
    const timer = findLessonTimer(request, input.SessionId, input.LeId);
    if (!timer) throw new HttpError(400, { Message: 'The LE was not started.' });
    const endMs = Math.min(Date.parse(input.EndTime), parseTimerDate(timer.EndTime));
    timer.EndTime = formatTimerDate(endMs);
    return timerReply(timer);
  }),
  roleRoute('GET /sessions/GetIndividualStartTimesForLE/mobile/:le/:session', (request) => {
    const SUID = findMembership(request, numberParam(request, 'session'))?.member.Id;
    return request.state.timers
      .filter(
        (timer) =>
          timer.SUID === SUID && timer.LeId === numberParam(request, 'le') && timer.QuestionId,
      )
      .map(({ QuestionId, SessionId, StartTime, EndTime }) => ({
        QuestionId,
        SessionId,
        StartTime,
        EndTime,
      }));
  }),
  roleRoute('GET /sessions/GetSessionLeTimer', (request) => {
    const timer = findLessonTimer(
      request,
      Number(request.query.get('sessionId')),
      Number(request.query.get('LeId')),
    );
    if (!timer) throw new HttpError(404, { Message: 'The LE was not started.' });
    return timerReply(timer);
  }),

  roleRoute('GET /sessions/comments', listComments),
  roleRoute('GET /session/comments', (request) =>
    listComments(request).filter(
      ({ SessionId, LeId }) =>
        SessionId === Number(request.query.get('sId')) &&
        LeId === Number(request.query.get('leId')),
    ),
  ),
];
