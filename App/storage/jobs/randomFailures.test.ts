// @vitest-environment node
import { beforeEach, expect, onTestFinished, test } from 'vitest';
import { createLesson, openQuestion } from '../../../sandbox/sample/lessonBuilder';
import { lessons } from '../../../sandbox/sample/lessons';
import { questionsOf } from '../../../sandbox/services/lessons';
import { ActionCreators } from '../../shell/store/ActionCreators';
import { StoreSelectors } from '../../shell/store/StoreSelectors';
import { closeToast, shownToast } from '../../shell/store/ToastHelper';
import { randomWork } from '../../testing/randomWork';
import {
  LESSON_ID,
  questionIds,
  setClockOffset,
  testAccounts,
  testBackEnd,
  testDevice,
  waitTicks,
  waitUntil,
} from '../../testing/testDevice';
import { Database } from '../Database';
import { JOB_TYPE_SWITCH_ROLE } from '../JobTypes';
import { fromJson } from '../json';
import type { ServerAttachment } from '../records';
import { nextTimestamp } from '../serverDate';

/** Fewer answers in local runs, because 1000 answers take too long. */
const ANSWER_COUNT = process.env.CI ? 1000 : 200;
const SEED = Number(process.env.SEED ?? 20_260_101);

/**
 * Returns a function that returns a random integer below `limit`. The same seed gives the same numbers, so that a
 * failure can be reproduced.
 */
function createRandom(seed: number) {
  let state = seed;
  return (limit: number) => {
    state = (state * 1_103_515_245 + 12_345) % 2_147_483_648;
    return Math.floor((state / 2_147_483_648) * limit);
  };
}

const FAILURE_KINDS = [
  'none',
  'lost',
  'lost',
  'changed',
  'status',
  'slow',
  'silent',
  'page',
] as const;
/** Includes refusals (4xx), because refused answers must be kept and sent again, too. */
const FAILURE_STATUSES = [400, 403, 404, 413, 500, 503];
/** Replaces all fields of a reply by null, except for numbers. */
const keepOnlyNumbers = (body: unknown) =>
  Object.prototype.toString.call(body) === '[object Object]'
    ? Object.fromEntries(
        Object.entries(Object(body)).map(([name, value]) => [
          name,
          typeof value === 'number' ? value : null,
        ]),
      )
    : body;
const randomFailure = (random: (limit: number) => number, extraStatusFailures = 0) => {
  const kind = FAILURE_KINDS[random(FAILURE_KINDS.length + extraStatusFailures)] ?? 'status';
  const change = kind === 'changed' ? keepOnlyNumbers : undefined;
  return {
    kind,
    change,
    status: FAILURE_STATUSES[random(FAILURE_STATUSES.length)],
    times: 1 + random(3),
  };
};

type SubmittedAnswer = {
  owner: (typeof testAccounts)[number];
  id: number;
  text: string;
  isSecondAnswer: boolean;
};

const backEnd = testBackEnd();
let device: ReturnType<typeof testDevice>;
beforeEach(() => {
  device = testDevice();
});
const DAY_MS = 86_400_000;

/** Id of a second lesson in the same hub. */
const SECOND_LESSON_ID = 899;
function addLesson() {
  const act = Array.from({ length: 100 }, (_, index) =>
    openQuestion(`Other question ${index}`, ''),
  );
  const maps = [{ image: '', points: [{ name: '', position: [0, 0] as [number, number], act }] }];
  const second = createLesson(SECOND_LESSON_ID, {}, maps);
  lessons.set(SECOND_LESSON_ID, second);
  onTestFinished(() => void lessons.delete(SECOND_LESSON_ID));
  const [hub] = backEnd.state().hubs.filter(({ Id }) => Id === testAccounts[0].sessionId);
  hub?.lessons.push({ Id: 2, LeId: SECOND_LESSON_ID, IsAllowedLateSubmission: true });
  return questionsOf(second).map(({ Id }) => Id);
}

test(`${ANSWER_COUNT} answers reach the server despite lost replies, restarts, role switches and wrong clocks`, {
  timeout: 120_000,
}, async () => {
  const random = createRandom(SEED);
  const pickRandom = <Each>(list: readonly Each[]) => list[random(list.length)];
  const otherQuestionIds = addLesson();
  const ids = questionIds().flatMap((id, index) => [
    id,
    ...otherQuestionIds.slice(index, index + 1),
  ]);
  const unansweredIds = new Map(testAccounts.map(({ role }) => [role, [...ids]]));
  /** Answers that were submitted from another device before the first one from this device. */
  const textsFromOtherDevice = new Map<string, string>();
  /** The last answer of each role to each question, by role and question. */
  const lastAnswers = new Map<string, SubmittedAnswer>();

  /** Matches the text alone, or the text below an answer from another device. */
  const endingWith = (text: string) => expect.stringMatching(new RegExp(`(^|\n\n)${text}$`));
  function expectNewest({ owner, id, text }: SubmittedAnswer) {
    const key = Database.getAnswerPK(owner.role, owner.sessionId, id);
    expect(Database.fetchEntity('Answer', key)?.answer).toEqual(endingWith(text));
    const shownAnswer = device.read(StoreSelectors.getLeAnswers)[`${owner.sessionId}.${id}`];
    if (shownAnswer && owner.role === device.role())
      expect(shownAnswer.answer).toEqual(endingWith(text));
  }

  function submit(number: number) {
    const owner = testAccounts.find(({ role }) => role === device.role());
    if (!owner) throw new Error('Nobody is there');
    const ownAnswers = [...lastAnswers.values()].filter((each) => each.owner === owner);
    const repeatedId = random(8) === 0 ? pickRandom(ownAnswers)?.id : undefined;
    const id =
      repeatedId ?? unansweredIds.get(owner.role)?.shift() ?? pickRandom(ownAnswers)?.id ?? 0;
    const isSecondAnswer = lastAnswers.has(`${owner.role} ${id}`);
    const answer = { owner, id, text: `${owner.member} writes ${number}`, isSecondAnswer };
    lastAnswers.set(`${owner.role} ${id}`, answer);
    const leId = otherQuestionIds.includes(id) ? SECOND_LESSON_ID : LESSON_ID;
    const key = Database.getAnswerPK(owner.role, owner.sessionId, id);
    const answeredDate = nextTimestamp(Database.fetchEntity('Answer', key)?.answeredDate);
    device.submit(id, answer.text, { leId, answeredDate });
    expectNewest(answer);
  }

  async function signIn(name = '') {
    backEnd.heal();
    device.send(ActionCreators.authLogout());
    device.send(ActionCreators.appSetOnline(true));
    device.send(ActionCreators.userSetOffline(false));
    await device.signIn(name);
  }

  const randomEvents: (() => unknown)[] = [
    () => backEnd.fail({ path: 'session/result', ...randomFailure(random) }),
    () => backEnd.fail({ path: '.', kind: 'none', times: 1 + random(20) }),
    () => device.send(ActionCreators.userSetOffline(random(2) === 0)),
    () => device.send(ActionCreators.appSetOnline(random(3) > 0)),
    () => backEnd.expireTokens(),
    () => setClockOffset((random(5) - 2) * DAY_MS),
    () => {
      const owner = testAccounts[random(testAccounts.length)] ?? testAccounts[0];
      const QuestionId = unansweredIds.get(owner.role)?.[random(6)] ?? 0;
      const { answers } = backEnd.state();
      if (answers.some((each) => each.SUID === owner.member && each.QuestionId === QuestionId))
        return;
      const [SRID, text] = [10_000 + answers.length, `${owner.member} had a tablet`];
      const LeId = otherQuestionIds.includes(QuestionId) ? SECOND_LESSON_ID : LESSON_ID;
      const key = { SRID, SUID: owner.member, SessionId: owner.sessionId, LeId, QuestionId };
      const AnsweredDate = new Date().toISOString();
      answers.push({ ...key, SessionResultAnswer: text, AnsweredDate });
      textsFromOtherDevice.set(`${owner.role} ${QuestionId}`, text);
    },
    () => signIn(pickRandom(testAccounts)?.name),
    () => {
      const name = device.read(StoreSelectors.getAuthUsername);
      const otherAccount = testAccounts.find(
        (each) => name.startsWith(each.name) && each.role !== device.role(),
      );
      if (otherAccount) device.send(ActionCreators.userUpdateActiveRoleAttempt(otherAccount.role));
    },
    async () => {
      await device.kill();
      await device.start();
      for (const answer of lastAnswers.values()) expectNewest(answer);
    },
  ];

  await device.start();
  for (let number = 1; number <= ANSWER_COUNT; number += 1) {
    if (random(12) === 0) await pickRandom(randomEvents)?.();
    if (!device.role()) await signIn(pickRandom(testAccounts)?.name);
    submit(number);
    await waitTicks(random(20));
    const randomAnswer = pickRandom([...lastAnswers.values()]);
    if (randomAnswer) expectNewest(randomAnswer);
  }

  for (const { name, role } of testAccounts) {
    await signIn(name);
    // A role switch that was made offline is sent first.
    await waitUntil(() => device.jobs().every(({ type }) => type !== JOB_TYPE_SWITCH_ROLE));
    if (device.role() !== role) device.send(ActionCreators.userUpdateActiveRoleAttempt(role));
    await waitUntil(() => device.jobs().every(({ createdBy }) => createdBy !== role));
  }
  for (const answer of lastAnswers.values()) expectNewest(answer);
  expect(Database.fetchEntities('Answer')).toHaveLength(lastAnswers.size);
  const { answers } = backEnd.state();
  expect(answers).toHaveLength(
    new Set([...lastAnswers.keys(), ...textsFromOtherDevice.keys()]).size,
  );
  for (const [key, { owner, id, text, isSecondAnswer }] of lastAnswers) {
    const [answer] = answers.filter((each) => each.SUID === owner.member && each.QuestionId === id);
    const otherText = textsFromOtherDevice.get(key);
    // A second answer may replace the one from the other device, because the learner has seen that answer by then.
    const expected = otherText && !isSecondAnswer ? `${otherText}\n\n${text}` : endingWith(text);
    expect([key, answer?.SessionResultAnswer]).toEqual([key, expected]);
  }
  await device.kill();
});

test('despite random server failures and app restarts, each change is stored on the server exactly once', {
  timeout: 120_000,
}, async () => {
  const random = createRandom(SEED);
  const work = randomWork(device, backEnd, random);
  const { texts, serverTexts: textsOnServer } = work;
  let now = Date.now() - DAY_MS;
  backEnd.state().assessmentAnswers = [];

  await device.start();
  await device.signIn('mateo');
  device.send(ActionCreators.plannerGetAllAttempt());
  await waitUntil(() => work.plans().length);

  /** Texts that are neither on the server nor in the job queue. */
  function lostTexts() {
    const onServer = new Map(textsOnServer());
    return [...texts].flatMap(([key, text]) =>
      // The text may also stand below an earlier text whose reply was lost.
      onServer.get(key)?.endsWith(text) || work.isInQueuedJob(text) ? [] : `${key}: ${text}`,
    );
  }
  /** Texts that were lost although a toast reported success, each with the title of that toast. */
  const wronglyReported = new Map<string, string>();
  // Removes the listener after the test, because all tests share the toast.
  onTestFinished(
    shownToast.listen(() => {
      const toast = shownToast.get();
      if (toast?.kind === 'error') setTimeout(() => closeToast(toast), 1000);
      else
        for (const lostText of lostTexts())
          if (!wronglyReported.has(lostText)) wronglyReported.set(lostText, toast?.title ?? '');
    }),
  );
  for (let number = 1; number <= ANSWER_COUNT / 2; number += 1) {
    const method = (['POST', 'PUT', 'DELETE'] as const)[random(3)];
    const path = ['/', '/', '/attachment', '/session', '/journal', '/itinerary'][random(6)] ?? '';
    const failure = randomFailure(random, 4);
    // Not 404, because the app treats it as a successful deletion.
    if (method === 'DELETE' && failure.status === 404) failure.status = 403;
    if (random(3) === 0) backEnd.fail({ path, method, ...failure });
    if (random(10) === 0) device.send(ActionCreators.userSetOffline(random(2) === 0));
    if (random(25) === 0) {
      await device.kill();
      await device.start();
      await waitUntil(device.role);
    }
    now += 1000;
    await work.changeSomething(`Work ${number}.`, new Date(now).toISOString());
    await waitTicks(random(40));
  }
  backEnd.heal();
  device.send(ActionCreators.userSetOffline(false));
  await waitUntil(() => {
    device.send(ActionCreators.appProcessBgJobs());
    return device.jobs().length === 0;
  });

  expect([...wronglyReported]).toEqual([]);
  const onServer = textsOnServer();
  for (const [name, text] of texts)
    expect([name, ...onServer.flatMap(([key, found]) => (key === name ? [found] : []))]).toEqual([
      name,
      text,
    ]);

  // Records that were deleted on the device are also deleted on the server. If the server has refused this, they are
  // shown again.
  device.send(ActionCreators.journalListAttempt());
  device.send(ActionCreators.plannerGetAllAttempt());
  await waitUntil(() => !device.read(StoreSelectors.getJournalIsFetching));
  await waitUntil(() => !device.read(StoreSelectors.getPlannerIsFetching));
  const listedKeys = onServer.flatMap(([key]) => (/^(?:entry|plan|event)/.test(key) ? key : []));
  expect(work.shownKeys().sort()).toEqual(listedKeys.sort());

  const state = backEnd.state();
  for (const { extId, attachments } of work.entries())
    expectSameFiles(
      state.journals.find(({ ExtId }) => ExtId === extId)?.attachments,
      fromJson(attachments),
    );
  for (const { taskId, attachments } of work.tasks())
    expectSameFiles(
      state.assessmentAnswers.find((each) => each.AssessmentTaskId === taskId)
        ?.AssessmentAttachments,
      fromJson(attachments)?.map(({ id, file }) => ({ ...file, id })),
    );
  for (const { questionId, attachments } of work.answers())
    expectSameFiles(
      state.answers.find((each) => each.QuestionId === questionId)?.SessionAttachment,
      fromJson(attachments)?.map(({ id, file }) => ({ ...file, id })),
    );
  await device.kill();
});

/** Expects each local file exactly once on the server, except for files that are too large. */
function expectSameFiles(
  sent: ServerAttachment[] = [],
  local: { id?: number | string | null; isTooLarge?: boolean }[] = [],
) {
  const onServer = sent.filter(({ IsDelete }) => !IsDelete);
  const names = onServer.map(({ ImagePath, MediaPath }) =>
    (ImagePath ?? MediaPath)?.split('-').at(-1),
  );
  expect(names).toEqual([...new Set(names)]);
  const ids = onServer.map(({ Id }) => String(Id));
  expect(ids.sort()).toEqual(local.flatMap(({ id }) => (id ? String(id) : [])).sort());
  expect(local.filter(({ id, isTooLarge }) => !id && !isTooLarge)).toEqual([]);
}
