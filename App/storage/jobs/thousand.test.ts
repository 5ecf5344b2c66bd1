// @vitest-environment node
import { expect, test } from 'vitest';
import type { Trouble } from '../../../sandbox/control';
import { ActionCreators as Do } from '../../shell/store/ActionCreators';
import { StoreSelectors as Read } from '../../shell/store/StoreSelectors';
import { Database } from '../Database';
import { JOB_TYPE_SWITCH_ROLE } from '../JobTypes';
import { owners, questionIds, testBackEnd, testDevice, turns, until } from './testDevice';

/** The whole thousand takes ten seconds. */
const COUNT = process.env.CI ? 1000 : 200;
const SEED = Number(process.env.SEED ?? 20_260_101);

/** The same row of numbers for the same seed, so that a failure can be seen again. */
function dice(seed: number) {
  let state = seed;
  return (sides: number) => {
    state = (state * 1_103_515_245 + 12_345) % 2_147_483_648;
    return Math.floor((state / 2_147_483_648) * sides);
  };
}

type Written = { owner: (typeof owners)[number]; id: number; text: string };

const backEnd = testBackEnd();
const device = testDevice();
const DAY = 86_400_000;

test(`${COUNT} answers arrive, whatever happens on the way`, { timeout: 120_000 }, async () => {
  const roll = dice(SEED);
  const pick = <Each>(list: readonly Each[]) => list[roll(list.length)];
  const unanswered = new Map(owners.map(({ role }) => [role, questionIds()]));
  /** What each owner wrote last to each question. */
  const written = new Map<string, Written>();
  const start = Date.now() - DAY;

  function expectNewest({ owner, id, text }: Written) {
    const key = Database.getAnswerPK(owner.role, owner.sessionId, id);
    expect(Database.fetchEntity('Answer', key)?.answer).toBe(text);
    const onScreen = device.read(Read.getLeAnswers)[`${owner.sessionId}.${id}`];
    if (onScreen && owner.role === device.role()) expect(onScreen.answer).toBe(text);
  }

  function submit(number: number) {
    const owner = owners.find(({ role }) => role === device.role());
    if (!owner) throw new Error('Nobody is there');
    const before = [...written.values()].filter((each) => each.owner === owner);
    const again = roll(8) === 0 ? pick(before)?.id : undefined;
    const id = again ?? unanswered.get(owner.role)?.shift() ?? pick(before)?.id ?? 0;
    const answer = { owner, id, text: `${owner.member} writes ${number}` };
    written.set(`${owner.role} ${id}`, answer);
    device.submit(id, answer.text, { answeredDate: new Date(start + number * 1000).toISOString() });
    expectNewest(answer);
  }

  async function signIn(name = '') {
    backEnd.heal();
    device.send(Do.authLogout());
    device.send(Do.appSetOnline(true));
    device.send(Do.userSetOffline(false));
    await device.signIn(name);
  }

  const kinds: Trouble['kind'][] = ['none', 'lost', 'lost', 'status', 'slow', 'silent'];
  const happenings: (() => unknown)[] = [
    () => backEnd.fail({ path: 'session/result', kind: pick(kinds) ?? 'none', times: 1 + roll(3) }),
    () => backEnd.fail({ path: '.', kind: 'none', times: 1 + roll(20) }),
    () => device.send(Do.userSetOffline(roll(2) === 0)),
    () => device.send(Do.appSetOnline(roll(3) > 0)),
    () => backEnd.expireTokens(),
    () => signIn(pick(owners)?.name),
    () => {
      const name = device.read(Read.getAuthUsername);
      const other = owners.find(
        (each) => name.startsWith(each.name) && each.role !== device.role(),
      );
      if (other) device.send(Do.userUpdateActiveRoleAttempt(other.role));
    },
    async () => {
      await device.kill();
      await device.start();
      for (const answer of written.values()) expectNewest(answer);
    },
  ];

  await device.start();
  for (let number = 1; number <= COUNT; number += 1) {
    if (roll(12) === 0) await pick(happenings)?.();
    if (!device.role()) await signIn(pick(owners)?.name);
    submit(number);
    await turns(roll(20));
    const any = pick([...written.values()]);
    if (any) expectNewest(any);
  }

  for (const { name, role } of owners) {
    await signIn(name);
    // A switch that was made offline comes first.
    await until(() => device.jobs().every(({ type }) => type !== JOB_TYPE_SWITCH_ROLE));
    if (device.role() !== role) device.send(Do.userUpdateActiveRoleAttempt(role));
    await until(() => device.jobs().every(({ createdBy }) => createdBy !== role));
  }
  for (const answer of written.values()) expectNewest(answer);
  expect(Database.fetchEntities('Answer')).toHaveLength(written.size);
  const line = (member: number, id: number, text = '') => `${member} in ${id}: ${text}`;
  expect(
    backEnd
      .state()
      .answers.map((each) => line(each.SUID, each.QuestionId, each.SessionResultAnswer))
      .sort(),
  ).toEqual(
    [...written.values()].map(({ owner, id, text }) => line(owner.member, id, text)).sort(),
  );
  await device.kill();
});
