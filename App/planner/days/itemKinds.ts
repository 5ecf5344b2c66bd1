import type { EventIconKey } from './PlanItemIcon';

/** Values of `PlanItemTypeId`. */
export const ItemKind = {
  activity: 1,
  lesson: 2,
  lodging: 3,
  carRental: 4,
  plane: 5,
  food: 6,
  others: 7,
  otherTransport: 8,
  /** A class of the timetable; never an event of a plan. */
  class: 99,
} as const;

const ICONS: Record<number, EventIconKey> = {
  [ItemKind.activity]: 'activity',
  [ItemKind.lesson]: 'learning-exp',
  [ItemKind.lodging]: 'lodging',
  [ItemKind.carRental]: 'car',
  [ItemKind.plane]: 'plane',
  [ItemKind.food]: 'cutlery',
  [ItemKind.others]: 'others',
  [ItemKind.otherTransport]: 'car',
};

export const iconOf = (kind: number | undefined) => ICONS[kind ?? 0];
