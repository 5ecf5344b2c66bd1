import type { PlanItem } from '../../storage/records';
import { dayOf } from '../state/planRecords';
import type { PlanLocation } from '../UiPlannerSlice';
import { ItemKind } from './itemKinds';
import type { KindKey } from './PlanItemIcon';

type Option = { value: number; label: string };

export type EventForm = {
  icon: KindKey;
  name: string;
  /** The first is for new events. */
  kinds: readonly [number, ...number[]];
  /** What happens there, `PItemAction`; the first is for new events. */
  actions?: readonly Option[];
  /** It opens a lesson, which also says where it takes place. */
  isLesson?: boolean;
  /** It has an end, too. */
  hasEnd?: boolean;
};

/** In the order in which they are offered. */
export const EVENT_FORMS: readonly EventForm[] = [
  {
    icon: 'lodging',
    name: 'Lodging',
    kinds: [ItemKind.lodging],
    actions: [
      { value: 1, label: 'Depart from Hotel' },
      { value: 2, label: 'Return to Hotel' },
      { value: 3, label: 'Check-in' },
      { value: 4, label: 'Check-out' },
    ],
  },
  {
    icon: 'plane',
    name: 'Flight',
    kinds: [ItemKind.plane],
    actions: [
      { value: 5, label: 'Departure' },
      { value: 6, label: 'Arrival' },
    ],
  },
  {
    icon: 'car',
    name: 'Transport',
    kinds: [ItemKind.carRental, ItemKind.otherTransport],
    actions: [
      { value: 7, label: 'Pick-up' },
      { value: 8, label: 'Drop-off' },
    ],
  },
  { icon: 'learning-exp', name: 'Learning experience', kinds: [ItemKind.lesson], isLesson: true },
  { icon: 'activity', name: 'Activity', kinds: [ItemKind.activity], hasEnd: true },
  { icon: 'cutlery', name: 'Food', kinds: [ItemKind.food], hasEnd: true },
  { icon: 'others', name: 'Other', kinds: [ItemKind.others], hasEnd: true },
];

export const TRANSPORTS: readonly Option[] = [
  { value: ItemKind.carRental, label: 'Car Rental' },
  { value: ItemKind.otherTransport, label: 'Other Transportation' },
];

/** What is typed and picked. Times are "HH:mm". */
export type EventDraft = {
  kind: number;
  action: number;
  title: string;
  place: PlanLocation;
  leId?: number;
  description: string;
  time: string;
  end: string;
};

const clockOf = (date: string | null | undefined) => date?.slice(11, 16) ?? '';

/** The form starts from the edited event, also where that was of another kind. */
export function draftFor({ kinds, actions, isLesson }: EventForm, item: PlanItem = {}): EventDraft {
  const { PlanItemTypeId = 0, PItemAction = 0 } = item;
  const isKept = !isLesson || PlanItemTypeId === ItemKind.lesson;
  const from = isKept ? item : {};
  return {
    kind: kinds.includes(PlanItemTypeId) ? PlanItemTypeId : kinds[0],
    action: (actions?.find(({ value }) => value === PItemAction) ?? actions?.[0])?.value ?? 0,
    title: from.Title ?? '',
    place: {
      description: from.Name,
      placeId: from.GeoID,
      lat: from.Latitude,
      lng: from.Longitude,
    },
    leId: isLesson ? from.LeId : undefined,
    description: from.Description ?? '',
    time: from.Time ?? '',
    end: clockOf(from.EndDate),
  };
}

const at = (day: string, time: string) => `${day}T${time || '00:00'}:00Z`;

/** Nothing where it would not come after the beginning. The form knows one day: an end after midnight stays as it was. */
function endOf({ time, end }: EventDraft, day: string, before: PlanItem | undefined) {
  if (!end) return null;
  const known = before?.EndDate;
  const isKept = known && dayOf(known) > day && clockOf(known) === end;
  const date = isKept ? known : at(day, end);
  return date > at(day, time) ? date : null;
}

export const END_FIRST = 'Time in must be before time out';

/** What is wrong with the draft, or nothing. `day`: "YYYY-MM-DD". */
export function problemWith(
  { isLesson, hasEnd }: EventForm,
  draft: EventDraft,
  day: string,
  before: PlanItem | undefined,
): string {
  const { title, place, leId, end } = draft;
  if (isLesson) return title && leId ? '' : 'Please select a learning experience';
  if (!title || !place.description) return 'Please fill in all mandatory fields';
  return hasEnd && end && !endOf(draft, day, before) ? END_FIRST : '';
}

/** What the form does not ask for stays as it was. */
export function itemFrom(
  form: EventForm,
  draft: EventDraft,
  day: string,
  before: PlanItem | undefined,
): PlanItem {
  const { kind, action, title, place, leId, description, time } = draft;
  return {
    Id: before?.Id,
    ExtId: before?.ExtId,
    Notes: before?.Notes,
    PlanItemTypeId: kind,
    PItemAction: action,
    Title: title,
    Name: place.description ?? '',
    Description: description || null,
    StartDate: at(day, time),
    Time: time || null,
    // Only some forms show the end; what the others do not show must not end before it begins.
    EndDate: endOf(draft, day, before),
    GeoID: place.placeId,
    Latitude: place.lat,
    Longitude: place.lng,
    ...(form.isLesson && {
      LeId: leId,
      SessionId: leId === before?.LeId ? before?.SessionId : 0,
    }),
  };
}
