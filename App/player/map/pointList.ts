import type { PointEntity } from '../../storage/records';

/** A point with the number of its questions, or a map with the points on it. */
export type PointListRow =
  { id: number; text: string } | { id: number; text: string; content: readonly PointListRow[] };

const byLabel = (one: PointEntity, other: PointEntity) => {
  const [first = '', second = ''] = [one.MarkerLabel, other.MarkerLabel];
  return first.length - second.length || first.localeCompare(second);
};

/** Some points have no label. */
const labelOf = (kind: string, { MarkerLabel }: PointEntity) =>
  MarkerLabel ? `${kind} ${MarkerLabel}` : kind;

/**
 * Lists all points of the lesson. The points of a linked map are nested below its link. A link back to an outer map is
 * left out, because the list would never end.
 */
export function pointList(
  points: readonly PointEntity[],
  questions: Record<string, readonly number[]>,
): PointListRow[] {
  const rowsOnMap = (
    map: number | undefined,
    path: readonly (number | undefined)[],
  ): PointListRow[] => {
    const pointsOnMap = points.filter((point) => point.LeSitemapId === map).sort(byLabel);
    const plain = pointsOnMap.filter(({ LinkSitemapId }) => !LinkSitemapId);
    const links = pointsOnMap.filter(
      ({ LinkSitemapId = 0 }) => LinkSitemapId > 0 && !path.includes(LinkSitemapId),
    );
    return [
      ...plain.map((point) => {
        const count = questions[point.Id]?.length ?? 0;
        const unit = count === 1 ? 'question' : 'questions';
        return { id: point.Id, text: `${labelOf('Point', point)}: ${count} ${unit}` };
      }),
      ...links.map((point) => ({
        id: point.Id,
        text: `${labelOf('Map', point)}:`,
        content: rowsOnMap(point.LinkSitemapId, [...path, point.LinkSitemapId]),
      })),
    ];
  };
  const root = points[0]?.LeSitemapId;
  return rowsOnMap(root, [root]);
}
