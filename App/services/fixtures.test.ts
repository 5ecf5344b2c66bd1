import { expect, test } from 'vitest';
import { MATEO_ID } from '../../sandbox/sample/people';
import { AuthApiFixture, LeApiFixture, PlannerApiFixture } from './fixtures';

test('the records in the sample data refer to each other by the right ids', async () => {
  const lesson = (await LeApiFixture.get(501, 1, '', '')).data;
  if (!lesson || !('Sitemaps' in lesson)) throw new Error('no lesson');
  const kinds: Record<number, number> = {};
  for (const map of lesson.Sitemaps ?? []) {
    expect(map.LeId).toBe(lesson.Id);
    for (const point of map.Points ?? []) {
      expect(point.LeSitemapId).toBe(map.Id);
      for (const phase of point.Phases ?? []) {
        expect(phase.LePointId).toBe(point.Id);
        for (const { LePhaseId, Type = -1 } of phase.Steps ?? []) {
          expect(LePhaseId).toBe(phase.Id);
          kinds[Type] = (kinds[Type] ?? 0) + 1;
        }
      }
    }
  }
  expect(kinds).toEqual({ 0: 5, 1: 4, 2: 8, 3: 2 });

  const [first, ...others] = Object.values((await LeApiFixture.list('', '', '')).data ?? []);
  expect(first).toMatchObject({ LeId: lesson.Id, Id: 0, ExtId: lesson.ExtId, Name: lesson.Name });
  expect(others).toHaveLength(6);
  expect((await PlannerApiFixture.getFullPlans('', '')).data).toMatchObject([
    // The plan must belong to the user of the sample tokens, because the planner first shows the user's own plans.
    {
      UserId: MATEO_ID,
      PlanItems: [{ PlanItemTypeId: 1 }, { PlanItemTypeId: 2, LeId: lesson.Id }],
    },
  ]);
});

test('if sample data is used, users can sign in with any password', async () => {
  expect(await AuthApiFixture.signIn('anybody', 'any password')).toMatchObject({ ok: true });
});

test('if there is no sample data for a list, an empty list is returned', async () => {
  expect(await LeApiFixture.getAllFolders('', '')).toEqual({ ok: true, data: [] });
});

test('if sample data is used, requests that would delete data fail', async () => {
  expect(await LeApiFixture.deleteJournal('', 1, '', '')).toMatchObject({ ok: false, status: 405 });
});
