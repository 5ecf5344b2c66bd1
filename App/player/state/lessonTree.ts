import type { LeTables } from '../../storage/EntitySchemas';
import type { PhaseEntity, PointEntity, Step } from '../../storage/records';

/** Returns the records with these ids, in the same order. Ids without a record are skipped. */
export const getByIds = <Entity>(table: Record<string, Entity>, ids: number[] = []): Entity[] =>
  ids.flatMap((id) => table[id] ?? []);

export function pointsOf(lesson: LeTables, leId: number): PointEntity[] {
  const maps = getByIds(lesson.sitemap, lesson.experience[leId]?.Sitemaps);
  return maps.flatMap((map) => getByIds(lesson.point, map.Points));
}
export const phasesOf = (lesson: LeTables, pointId: number): PhaseEntity[] =>
  getByIds(lesson.phase, lesson.point[pointId]?.Phases);
export const stepsOf = (lesson: LeTables, pointId: number): Step[] =>
  phasesOf(lesson, pointId).flatMap((phase) => getByIds(lesson.step, phase.Steps));

/** Leaves out questions that have neither a text nor choices, because they can't be answered. */
export const questionIdsInPoint = (lesson: LeTables, pointId: number): number[] =>
  stepsOf(lesson, pointId)
    .filter((step) => step.IsQuestion && (step.ContentMarkdown || step.MCQId))
    .map((step) => step.Id);

export function getMaxPoints(step: Step): number {
  if (!step.IsQuestion) return 0;
  if (step.MCQId) return step.MCQ?.Point ?? 0;
  return step.ContentMarkdown ? (step.Maxpoints ?? 0) : 0;
}
