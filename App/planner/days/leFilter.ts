import { Accessors } from '../../storage/Accessors';
import type { Le } from '../../storage/records';

const { LE } = Accessors;

/** What a lesson for a plan may be looked for by, in the order in which it is asked. */
const FIELDS = {
  country: LE.getCountry,
  city: ({ City }: Le) => City,
  subject: LE.getSubject,
  schoolLevel: LE.getGrade,
  syllabus: LE.getSyllabus,
};
type Field = keyof typeof FIELDS;
/** An empty text stands for any. */
export type LeFilter = Record<Field, string>;
export const NO_FILTER: LeFilter = {
  country: '',
  city: '',
  subject: '',
  schoolLevel: '',
  syllabus: '',
};

const fields = Object.keys(FIELDS) as Field[];

export const filterLes = (lessons: Le[], filter: LeFilter) =>
  lessons.filter((le) =>
    fields.every((field) => !filter[field] || FIELDS[field](le) === filter[field]),
  );

/** What the lessons have to offer for one field. */
export const valuesOf = (lessons: Le[], field: Field) => [
  ...new Set(lessons.flatMap((le) => FIELDS[field](le) || [])),
];
