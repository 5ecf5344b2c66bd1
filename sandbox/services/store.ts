import { inRole, type RoleCall, WireFault } from '../calls.ts';
import * as is from '../kinds.ts';
import { lessons } from '../sample/lessons.ts';
import { LEARNER } from '../sample/library.ts';

const [ADDED, JOINED, INVALID, ALREADY_IN_HUB] = [0, 1, -1, -12];

/** Redeems the text of a QR code: "lesson 61" adds a lesson to the library, "hub 15" adds the user to a hub. */
function redeem({ body, state, role, user }: RoleCall) {
  if (!is.text(body)) throw new WireFault('the body must be the scanned text as a JSON text');
  const [, kind, number] = /^(lesson|hub) (\d+)$/.exec(body) ?? [];
  const wanted = Number(number);
  if (kind === 'lesson' && lessons.has(wanted)) {
    const own = { role: role.ExtId, LeId: wanted };
    const known = state.ownLessons.some((each) => each.role === own.role && each.LeId === wanted);
    if (!known) state.ownLessons.push(own);
    return ADDED;
  }
  const hub = kind === 'hub' ? state.hubs.find(({ Id }) => Id === wanted) : undefined;
  if (!hub) return INVALID;
  const UserId = user.Profile.Id;
  if (hub.members.some((member) => member.UserId === UserId)) return ALREADY_IN_HUB;
  const Id =
    Math.max(0, ...state.hubs.flatMap(({ members }) => members.map((each) => each.Id))) + 1;
  hub.members.push({ Id, UserId, UserType: LEARNER });
  return JOINED;
}

export const store = [inRole('POST /api/purchase/qr', redeem)];
