import {
  checkFields,
  HttpError,
  numberParam,
  type RoleCall,
  readUpload,
  roleRoute,
  unauthorized,
} from '../calls.ts';
import * as is from '../guards.ts';
import { assessment } from '../sample/plans.ts';
import { hubsOf } from './lessons.ts';

/** The user's membership in the assessment's hub; undefined if they aren't a member. */
const findMembership = (call: RoleCall, SessionId = assessment.SessionId) =>
  hubsOf(call).find(({ hub }) => hub.Id === SessionId)?.member;

function submitAnswer(call: RoleCall) {
  const input = checkFields(call.body, {
    SessionId: is.number,
    ARID: is.optional(is.number),
    SUID: is.number,
    AssessmentTaskId: is.number,
    AssessmentId: is.number,
    AssessmentResultAnswer: is.text,
    AnsweredDate: is.date,
    isAnswerUpdate: is.boolean,
  });
  if (findMembership(call, input.SessionId)?.Id !== input.SUID) throw unauthorized();
  const { isAnswerUpdate: _flag, ...change } = input;
  const all = call.state.assessmentAnswers;
  const existing = all.find(
    (each) => each.SUID === input.SUID && each.AssessmentTaskId === input.AssessmentTaskId,
  );
  if (existing && Date.parse(existing.AnsweredDate ?? '') >= Date.parse(input.AnsweredDate))
    return existing;
  const ARID = existing?.ARID ?? Math.max(0, ...all.map((each) => each.ARID)) + 1;
  const stored = { AssessmentAttachments: [], ...existing, ...change, ARID };
  call.state.assessmentAnswers = [...all.filter((each) => each !== existing), stored];
  return stored;
}

async function attachFile(call: RoleCall) {
  const { given: input, file, MediaType } = readUpload(call);
  const answer = call.state.assessmentAnswers.find(
    (each) =>
      each.SUID === findMembership(call, Number(input.sessionId))?.Id &&
      each.AssessmentTaskId === Number(input.assessmentTaskId),
  );
  if (!answer) throw new HttpError(404, { Message: 'The answer does not exist.' });
  const attachment = {
    Id: Date.now(),
    MediaType,
    MediaPath: await call.saveFile('assessment', file),
  };
  answer.AssessmentAttachments = [...(answer.AssessmentAttachments ?? []), attachment];
  return { Id: attachment.Id, MediaPath: attachment.MediaPath };
}

export const assessmentRoutes = [
  roleRoute('GET /fullassessment/all', (call) => {
    const member = findMembership(call);
    if (!member) return [];
    return [{ ...assessment, SessionUserId: member.Id, SessionUserType: member.UserType }];
  }),
  roleRoute('GET /sessions/assessmentresults/:assessment/:member', (call) =>
    call.state.assessmentAnswers.filter(
      (answer) =>
        answer.AssessmentId === numberParam(call, 'assessment') &&
        answer.SUID === numberParam(call, 'member'),
    ),
  ),
  roleRoute('POST /session/assessment/result', submitAnswer),
  roleRoute('POST /assessment/attachment', attachFile),
  roleRoute('DELETE /assessment/attachment/:id', (call) => {
    const ownAnswers = call.state.assessmentAnswers.filter(
      ({ SUID, SessionId }) => SUID === findMembership(call, SessionId)?.Id,
    );
    for (const answer of ownAnswers) {
      answer.AssessmentAttachments = answer.AssessmentAttachments?.filter(
        ({ Id }) => Id !== numberParam(call, 'id'),
      );
    }
    return '';
  }),
  roleRoute('GET /assessments/comments', (call) =>
    call.state.assessmentAnswers
      .filter(({ SUID, Comment }) => Comment && SUID === findMembership(call)?.Id)
      .map(({ ARID, SessionId, AssessmentId, AssessmentTaskId, Comment, Result }) => ({
        ARID,
        SessionId,
        AssessmentId,
        AssessmentTaskId,
        Comment,
        Result,
      })),
  ),
];
