import { expect, test } from 'vitest';
import { MATEO } from '../../sandbox/sample/people';
import { AuthApiFixture, LeApiFixture, PlannerApiFixture } from './fixtures';

test('the sample lesson is complete, and the ids of all sample data fit together', async () => {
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
    { UserId: MATEO, PlanItems: [{ PlanItemTypeId: 1 }, { PlanItemTypeId: 2, LeId: lesson.Id }] },
  ]);
});

test('the clients with sample data return an empty list if there is no sample, and refuse changes', async () => {
  expect(await AuthApiFixture.signIn('anybody', 'any password')).toMatchObject({ ok: true });
  expect(await LeApiFixture.getAllFolders('', '')).toEqual({ ok: true, data: [] });
  expect(await LeApiFixture.deleteJournal('', 1, '', '')).toMatchObject({ ok: false, status: 405 });
});
