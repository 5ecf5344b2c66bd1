import { expect, it } from 'vitest';
import {
  getDeepLink,
  handleAssessmentLink,
  handleLeLink,
  handleOfflineChatLink,
  linkOfNotification,
  linkTypeOf,
} from './DeepLinks';

it.each([
  ['tiro-app://le/12/34', 'le', { leId: 12, sessionId: 34 }],
  ['tiro-app://le/12/34/0/6', 'le', { leId: 12, sessionId: 34, pointId: 0, phaseId: 6 }],
  ['tiro-app://le/12/34/5', 'le', { leId: 12, sessionId: 34 }],
  ['tiro-app://le/twelve', 'le', undefined],
  [
    'tiro-app://plan/7/8/3/9',
    'plan',
    { sessionId: 7, sessionUserId: 8, sessionUserType: 3, assessmentId: 9 },
  ],
  ['tiro-app://plan/7/8/3', 'plan', undefined],
  [
    'tiro-app://offlineChat/BROADCAST/lena',
    'offlineChat',
    { groupId: 'BROADCAST', username: 'lena' },
  ],
  ['tiro-app://offlineChat/a/b/lena', 'offlineChat', { groupId: 'a/b', username: 'lena' }],
  ['tiro-app://offlineChat/lena', 'offlineChat', undefined],
  ['tiro-app://other', 'other', undefined],
])('the link %s has the type %s and the ids %j', (link, type, ids) => {
  expect(linkTypeOf(link)).toBe(type);
  expect(handleLeLink(link) ?? handleAssessmentLink(link) ?? handleOfflineChatLink(link)).toEqual(
    ids,
  );
});

it.each([
  [{ LeId: '12', SessionId: '34' }, 'tiro-app://le/12/34'],
  [
    { LeId: 12, SessionId: 7, AssessmentId: 9, SessionUserId: 8, SessionUserType: 3 },
    'tiro-app://plan/7/8/3/9',
  ],
  [{ groupId: 'BROADCAST', username: 'lena' }, 'tiro-app://offlineChat/BROADCAST/lena'],
  [{ QuestionId: 1, SessionId: 7 }, undefined],
])('a notification with the data %j has the link %s', (data, link) => {
  expect(linkOfNotification(data)).toBe(link);
});

it("getDeepLink removes the link from the browser's URL, and returns the link only once", async () => {
  for (const [address, remainingAddress] of [
    ['/app/?x=1#/le/12/34', '/app/?x=1'],
    ['/app/?x=1&link=tiro-app%3A%2F%2Fle%2F12%2F34', '/app/?x=1'],
  ] as const) {
    window.history.replaceState({}, '', address);
    expect(await getDeepLink()).toBe('tiro-app://le/12/34');
    expect(window.location.href).toMatch(new RegExp(`${remainingAddress.replace('?', '\\?')}$`));
    expect(await getDeepLink()).toBeUndefined();
  }
});
