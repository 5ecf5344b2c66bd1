import * as is from '../guards.ts';
import { InvalidRequest, type RoleRequest, roleRoute } from '../routes.ts';
import { lessons } from '../sample/lessons.ts';
import { LEARNER } from '../sample/library.ts';

const [ADDED, JOINED, INVALID, ALREADY_IN_HUB] = [0, 1, -1, -12];

/** Handles the text of a QR code: "lesson 61" adds a lesson to the library, "hub 15" adds the user to a hub. */
function redeemCode({ body, state, role, user }: RoleRequest) {
  if (!is.text(body)) throw new InvalidRequest('the body must be the scanned text as a JSON text');
  const [, kind, number] = /^(lesson|hub) (\d+)$/.exec(body) ?? [];
  const id = Number(number);
  if (kind === 'lesson' && lessons.has(id)) {
    const ownLesson = { role: role.ExtId, LeId: id };
    const isInLibrary = state.ownLessons.some(
      (each) => each.role === ownLesson.role && each.LeId === id,
    );
    if (!isInLibrary) state.ownLessons.push(ownLesson);
    return ADDED;
  }
  const hub = kind === 'hub' ? state.hubs.find(({ Id }) => Id === id) : undefined;
  if (!hub) return INVALID;
  const UserId = user.Profile.Id;
  if (hub.members.some((member) => member.UserId === UserId)) return ALREADY_IN_HUB;
  const Id =
    Math.max(0, ...state.hubs.flatMap(({ members }) => members.map((each) => each.Id))) + 1;
  hub.members.push({ Id, UserId, UserType: LEARNER });
  return JOINED;
}

export const store = [roleRoute('POST /api/purchase/qr', redeemCode)];
