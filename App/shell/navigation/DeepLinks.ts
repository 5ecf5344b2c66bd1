import { putLinkBack, takeLink } from '../../platform/links';
import { takePressedNotification } from '../../platform/push';
import { EventLog } from '../store/EventLog';

const SCHEME = 'tiro-app://';

/** Returns the first part of a link: "le", "plan", "offlineChat" or an unknown text. The ids are not checked. */
export const linkTypeOf = (link: string) => /tiro-app:\/\/([^/]*)/.exec(link)?.[1];

const toNumbers = (found: RegExpExecArray | null) =>
  found?.slice(1).map((text) => (text === undefined ? undefined : Number(text)));

export function handleLeLink(text: string) {
  const found = /tiro-app:\/\/le\/(\d+)\/(\d+)(?:\/(\d+)\/(\d+))?/.exec(text);
  const [leId, sessionId, pointId, phaseId] = toNumbers(found) ?? [];
  if (leId === undefined || sessionId === undefined) return undefined;
  return pointId === undefined || phaseId === undefined
    ? { leId, sessionId }
    : { leId, sessionId, pointId, phaseId };
}

export function handleAssessmentLink(text: string) {
  const found = /tiro-app:\/\/plan\/(\d+)\/(\d+)\/(\d+)\/(\d+)/.exec(text);
  const [sessionId, sessionUserId, sessionUserType, assessmentId] = toNumbers(found) ?? [];
  return sessionId === undefined ||
    sessionUserId === undefined ||
    sessionUserType === undefined ||
    assessmentId === undefined
    ? undefined
    : { sessionId, sessionUserId, sessionUserType, assessmentId };
}

export function handleOfflineChatLink(text: string) {
  const [, groupId, username] = /tiro-app:\/\/offlineChat\/(.+)\/([^/]+)/.exec(text) ?? [];
  return groupId && username ? { groupId, username } : undefined;
}

const textOf = (value: unknown) =>
  typeof value === 'string' || typeof value === 'number' ? `${value}` : '';

/** Makes a link from the ids in a notification's data. Returns undefined if ids are missing. */
export function linkOfNotification(data: Record<string, unknown>): string | undefined {
  const textField = (name: string) => textOf(data[name]);
  const numberField = (name: string) => Number.parseInt(textField(name), 10);
  const linkTo = (...path: (string | number)[]) => SCHEME + path.join('/');

  const session = numberField('SessionId');
  if (textField('AssessmentId')) {
    const user = [textField('SessionUserId'), textField('SessionUserType')];
    return linkTo('plan', session, ...user, textField('AssessmentId'));
  }
  if (textField('groupId'))
    return linkTo('offlineChat', textField('groupId'), textField('username'));
  const lesson = numberField('LeId');
  return Number.isNaN(lesson + session) ? undefined : linkTo('le', lesson, session);
}

/**
 * Returns the newest link that was not opened yet, and removes it. For a guest, the link is kept, so that it opens
 * again after the guest has signed in.
 */
export async function getDeepLink(isGuest = false): Promise<string | undefined> {
  try {
    const notification = await takePressedNotification();
    // Call `takeLink` even if there is a notification: the notification may have launched the app with the same link,
    // which would then open twice.
    const waitingLink = await takeLink();
    const link = (notification && linkOfNotification(notification)) ?? waitingLink;
    if (isGuest && link) putLinkBack(link);
    return link;
  } catch (error) {
    EventLog.logError(error);
    return undefined;
  }
}
