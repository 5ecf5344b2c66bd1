import { expect, test } from 'vitest';
import { ActionCreators } from '../store/ActionCreators';
import { handlePushMessage } from './PushMessages';

const SERVER_DATE = '/Date(1714528800000)/';
const ISO_DATE = '2024-05-01T02:00:00.000Z';
const NOT_MARKED = -1;
const ids = { LeId: '5', SessionId: '7', QuestionId: '9' };
const commentUpdate = (Comment: string, Result: number) =>
  ActionCreators.leListLeCommentUpdate({ LeId: 5, SessionId: 7, QuestionId: 9, Comment, Result });

test.each([
  [
    'if a push message has marks and a comment but no dates, the marks and the comment are stored',
    { ...ids, Points: '0', Comment: 'Good', Result: '2' },
    [ActionCreators.updateAnswerPoint(7, 9, 0, 'Good', '', ''), commentUpdate('Good', 2)],
  ],
  [
    'negative marks in a push message are stored as "not marked"',
    { ...ids, Points: '-5', Comment: 'Try again', AnsweredDate: SERVER_DATE },
    [
      ActionCreators.updateAnswerPoint(7, 9, NOT_MARKED, 'Try again', ISO_DATE, ''),
      commentUpdate('Try again', NOT_MARKED),
    ],
  ],
  [
    'if a push message has only the two dates of an answer, the dates are stored',
    { ...ids, AnsweredDate: SERVER_DATE, CommentedDate: SERVER_DATE },
    [ActionCreators.updateAnswerDate(7, 9, ISO_DATE, ISO_DATE)],
  ],
  [
    'a push message with only one of the two dates of an answer is ignored',
    { ...ids, AnsweredDate: SERVER_DATE },
    [],
  ],
  [
    'if the file in a push message has no id, the whole message is ignored, including its marks',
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
