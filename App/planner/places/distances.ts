import { AppConfig } from '../../shell/store/Config';
import type { PlanItem } from '../../storage/records';
import { ItemKind } from '../days/itemKinds';
import type { Distance } from '../PlannerSlice';
import { requestMapService } from './mapService';

type MatrixElement = {
  status?: string;
  distance?: { text?: string };
  duration?: { text?: string };
};
type Matrix = { status?: string; rows?: { elements?: MatrixElement[] }[] };

const UNKNOWN = 'Distance : Unknown | Duration : Unknown';

function locationQuery({ PlanItemTypeId, Latitude, Longitude, GeoID, Name = '' }: PlanItem) {
  if (PlanItemTypeId !== ItemKind.lesson) return GeoID ? `place_id:${GeoID}` : Name;
  return Number(Latitude) && Number(Longitude) ? `${Latitude},${Longitude}` : Name;
}

/** Calculates the duration of a flight from the times of its two events, because the map service only knows roads. */
function flightDuration(from: PlanItem, to: PlanItem) {
  const minutes = (time: string) => {
    const [hour = 0, minute = 0] = time.split(':').map(Number);
    return hour * 60 + minute;
  };
  if (!from.Time || !to.Time) return 'unknown';
  const totalMinutes = minutes(to.Time) - minutes(from.Time);
  return `${Math.floor(totalMinutes / 60)} hours ${totalMinutes % 60} mins`;
}

async function loadDistanceText(from: PlanItem, to: PlanItem) {
  const [origins, destinations] = [from, to].map((item) => encodeURIComponent(locationQuery(item)));
  const query = `origins=${origins}&destinations=${destinations}&key=${AppConfig.googleAPIKey}`;
  const matrix = await requestMapService<Matrix>(`${AppConfig.googleDistanceMatrixApiUrl}${query}`);
  const element = matrix.rows?.[0]?.elements?.[0];
  if (matrix.status !== 'OK' || element?.status !== 'OK') return UNKNOWN;
  const isFlight = [from, to].every((item) => item.PlanItemTypeId === ItemKind.plane);
  const { distance: { text: distance = 'Unknown' } = {}, duration = {} } = element;
  const durationText = isFlight ? flightDuration(from, to) : (duration.text ?? 'Unknown');
  return `Distance : ${distance} | Duration : ${durationText}`;
}

/** Loads the distance from each event of a day to the next. */
export const loadDistancesBetween = (items: PlanItem[]): Promise<Distance[]> =>
  Promise.all(
    items.slice(1).map(async (to, index) => {
      const from = items[index] ?? to;
      return {
        OriginId: from.Id,
        OriginExt: from.ExtId,
        DestinationId: to.Id,
        DestinationExtId: to.ExtId,
        DistanceInfo: await loadDistanceText(from, to),
      };
    }),
  );
