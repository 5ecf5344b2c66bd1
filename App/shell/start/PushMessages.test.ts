import { expect, test } from 'vitest';
import { ActionCreators } from '../store/ActionCreators';
import { handlePushMessage } from './PushMessages';

const SERVER_DATE = '/Date(1714528800000)/';
const ISO_DATE = '2024-05-01T02:00:00.000Z';
const ids = { LeId: '5', SessionId: '7', QuestionId: '9' };
const commentUpdate = (Comment: string, Result: number) =>
  ActionCreators.leListLeCommentUpdate({ LeId: 5, SessionId: 7, QuestionId: 9, Comment, Result });

test.each([
  [
    'marks and a comment in a push message are stored, even without dates',
    { ...ids, Points: '0', Comment: 'Good', Result: '2' },
    [ActionCreators.updateAnswerPoint(7, 9, 0, 'Good', '', ''), commentUpdate('Good', 2)],
  ],
  [
    'negative marks are stored as "not marked"',
    { ...ids, Points: '-5', Comment: 'Try again', AnsweredDate: SERVER_DATE },
    [
      ActionCreators.updateAnswerPoint(7, 9, -1, 'Try again', ISO_DATE, ''),
      commentUpdate('Try again', -1),
    ],
  ],
  [
    'the new dates of an answer are stored',
    { ...ids, AnsweredDate: SERVER_DATE, CommentedDate: SERVER_DATE },
    [ActionCreators.updateAnswerDate(7, 9, ISO_DATE, ISO_DATE)],
  ],
  ['a push message with only one date is ignored', { ...ids, AnsweredDate: SERVER_DATE }, []],
  [
    'a push message with an incomplete file is ignored, even if it has marks',
    { ...ids, Points: '3', fcmData: '{"ImagePath":"a.png","MediaType":2,"QuestionId":9}' },
    [],
  ],
])('%s', async (_, message, expected) => {
  const sent: unknown[] = [];
  await handlePushMessage(message, (action) => {
    sent.push(action);
    return action;
  });
  expect(sent).toEqual(expected);
});
