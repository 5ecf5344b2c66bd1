// @vitest-environment node
import { truncateSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { beforeEach, expect, onTestFinished, test } from 'vitest';
import { keepFile } from '../../platform/Utils';
import { randomUUID } from '../../platform/uuid';
import { ActionCreators as Do } from '../../shell/store/ActionCreators';
import { StoreSelectors as Read } from '../../shell/store/StoreSelectors';
import { running } from '../../shell/store/WorkSlice';
import { endToast, shownToast } from '../../widgets/ToastHelper';
import { Database } from '../Database';
import { JOB_TYPE_SWITCH_ROLE } from '../JobTypes';
import { fromJson } from '../json';
import {
  newFolder,
  owners,
  questionIds,
  testBackEnd,
  testDevice,
  turns,
  until,
} from './testDevice';
import { LARGEST_FILE } from './uploads';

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

const KINDS = ['none', 'lost', 'lost', 'status', 'slow', 'silent', 'page'] as const;
/** A server that is down or busy, and one that says no to what it will take the next time. */
const STATUSES = [400, 403, 404, 413, 500, 503];
const anyTrouble = (roll: (sides: number) => number) => ({
  kind: KINDS[roll(KINDS.length)] ?? 'none',
  status: STATUSES[roll(STATUSES.length)],
  times: 1 + roll(3),
});

const isSaving = running('PLANNER_CREATE_PLAN_ATTEMPT', 'PLANNER_EDIT_PLAN_ATTEMPT');

type Written = { owner: (typeof owners)[number]; id: number; text: string };

const backEnd = testBackEnd();
let device: ReturnType<typeof testDevice>;
beforeEach(() => {
  device = testDevice();
});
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

  const happenings: (() => unknown)[] = [
    () => backEnd.fail({ path: 'session/result', ...anyTrouble(roll) }),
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

test('every kind of work arrives once, and what does not is never called sent', {
  timeout: 120_000,
}, async () => {
  const roll = dice(SEED);
  const { role, sessionId, member } = owners[0];
  const entries = () => Database.fetchEntities('OfflineJournal', { createdBy: role });
  const tasks = () => Database.fetchEntities('AssessmentAnswer', { createdBy: role });
  const plans = () => device.read(Read.getPlannerPlans);
  /** The newest words, by entry, task and plan. */
  const words = new Map<string, string>();
  let now = Date.now() - DAY;

  async function picked(name: string) {
    const path = join(newFolder('picked-'), name);
    writeFileSync(path, name);
    if (roll(6) === 0) truncateSync(path, LARGEST_FILE + 1);
    const { uri, size } = await keepFile(path);
    return { type: 'image', uri, path: uri, size };
  }

  const works: ((text: string, answeredDate: string) => unknown)[] = [
    async (text, answeredDate) => {
      const old = roll(2) ? entries()[roll(entries().length || 1)] : undefined;
      const name = old?.name ?? text;
      const known = fromJson(old?.attachments) ?? [];
      const files = roll(2) ? [...known, await picked(`${text}.png`)] : known.slice(roll(2));
      const { extId = null, journalId = null, journalDate = answeredDate } = old ?? {};
      const entry = { extId, journalId, name, content: text, files, answeredDate, journalDate };
      words.set(name, text);
      device.send(Do.bgJournalUpsertAttempt(entry));
      await until(() => entries().some((row) => row.name === name && row.content === text));
      for (const { id } of known.filter((file) => !files.includes(file)))
        if (typeof id === 'number')
          device.send(Do.journalDeleteAttachmentAttempt(id, answeredDate));
    },
    async (answer) => {
      const taskId = 1 + roll(2);
      const row = tasks().find((each) => each.taskId === taskId);
      const known = fromJson(row?.attachments) ?? [];
      const fresh = known.filter(({ id }) => !id).length;
      const more = roll(2) && fresh < 7 ? [{ id: null, file: await picked(`${answer}.png`) }] : [];
      const files = [...known, ...more];
      const submission = {
        ARID: row?.ARID ?? 0,
        sessionId,
        taskId,
        assessmentId: 1,
        answer,
        files,
      };
      words.set(`task ${taskId}`, answer);
      device.send(Do.bgAssessmentUpsertAttempt({ ...submission, sessionUserId: member }));
      await until(() => tasks().some((each) => each.answer === answer));
    },
    async (Name) => {
      const old = roll(2) ? plans()[roll(plans().length || 1)] : undefined;
      const days = { StartDate: '2027-05-01T00:00:00Z', EndDate: '2027-05-03T00:00:00Z' };
      const { Id, ExtId = randomUUID() } = old ?? {};
      const plan = { Id, ExtId, Name, ...days };
      device.send(old ? Do.plannerEditPlanAttempt(plan) : Do.plannerCreatePlanAttempt(plan));
      await until(() => !device.read(({ work }) => isSaving(work)));
      // What was refused is still in its editor.
      if (!plans().some((each) => each.Name === Name)) return;
      words.set(`plan ${ExtId || Id}`, Name);
      const event = {
        Title: Name,
        StartDate: days.StartDate,
        PlanItemTypeId: 1,
        ExtId: randomUUID(),
      };
      const ids = { PlanId: Id, PlanExtId: ExtId ?? undefined, CreatedOffline: true };
      device.send(Do.plannerCreatePlanItemAttempt({ ...event, ...ids }));
      await turns(10);
    },
  ];

  await device.start();
  await device.signIn('mateo');
  device.send(Do.plannerGetAllAttempt());
  await until(() => plans().length);
  const untrue: string[] = [];
  const isThere = (name: string) =>
    [...backEnd.state().journals, ...backEnd.state().plans].some((each) => each.Name === name);
  // Other tests share the message on the screen.
  onTestFinished(
    shownToast.listen(() => {
      const toast = shownToast.get();
      if (toast?.kind === 'error') setTimeout(() => endToast(toast), 1000);
      const names = toast?.title === 'All sent' ? (toast.message ?? '').split(', ') : [];
      untrue.push(...names.filter((name) => name.startsWith('Work') && !isThere(name)));
    }),
  );
  for (let number = 1; number <= COUNT / 4; number += 1) {
    const method = (['POST', 'PUT'] as const)[roll(2)];
    const path = ['/journal', '/attachment', '/assessment', '/itinerary'][roll(4)] ?? '';
    if (roll(4) === 0) backEnd.fail({ path, method, ...anyTrouble(roll) });
    if (roll(10) === 0) device.send(Do.userSetOffline(roll(2) === 0));
    if (roll(25) === 0) {
      await device.kill();
      await device.start();
      await until(device.role);
    }
    now += 1000;
    await works[roll(works.length)]?.(`Work ${number}`, new Date(now).toISOString());
    await turns(roll(40));
  }
  backEnd.heal();
  device.send(Do.userSetOffline(false));
  await until(() => {
    device.send(Do.appProcessBgJobs());
    return device.jobs().length === 0;
  });

  expect(untrue).toEqual([]);
  const state = backEnd.state();
  const own = state.journals.filter((each) => each.role === role);
  for (const row of entries().filter(({ name }) => words.has(name))) {
    const sent = own.filter(({ ExtId }) => ExtId === row.extId);
    expect(sent.map(({ Content }) => Content)).toEqual([words.get(row.name)]);
    expectSame(sent[0]?.attachments ?? [], fromJson(row.attachments) ?? []);
  }
  for (const row of tasks().filter(({ taskId }) => words.has(`task ${taskId}`))) {
    const sent = state.assessmentAnswers.filter((each) => each.AssessmentTaskId === row.taskId);
    expect(sent.map((each) => each.AssessmentResultAnswer)).toEqual([
      words.get(`task ${row.taskId}`),
    ]);
    const files = (fromJson(row.attachments) ?? []).map(({ id, file }) => ({ ...file, id }));
    expectSame(sent[0]?.AssessmentAttachments ?? [], files);
  }
  for (const [key, name] of words) {
    const found = state.plans.filter(({ ExtId, Id }) => key === `plan ${ExtId || Id}`);
    if (key.startsWith('plan ')) expect(found.map(({ Name }) => Name)).toEqual([name]);
  }
  await device.kill();
});

/** Each file is there once, and only what is too large is missing. */
function expectSame(
  sent: { Id: number; IsDelete?: boolean }[],
  kept: { id?: number | string | null; isTooLarge?: boolean }[],
) {
  const ids = sent.flatMap(({ Id, IsDelete }) => (IsDelete ? [] : String(Id)));
  expect(ids.sort()).toEqual(kept.flatMap(({ id }) => (id ? String(id) : [])).sort());
  expect(kept.filter(({ id, isTooLarge }) => !id && !isTooLarge)).toEqual([]);
}
