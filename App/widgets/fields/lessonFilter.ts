import type { Le } from '../../storage/records';

/** A filter that all lessons match: '' means any value. */
export const NO_FILTER = { country: '', city: '', subject: '', schoolLevel: '', syllabus: '' };
export type LessonFilter = typeof NO_FILTER;
export type FilterField = keyof LessonFilter;

/** For each field of the filter, the function that reads it from a lesson. Each server has its own names for them. */
export type LessonFilterGetters = Record<FilterField, (le: Le) => (string | undefined)[]>;

export const matchesFilter = (le: Le, filter: LessonFilter, answers: LessonFilterGetters) =>
  (Object.keys(answers) as FilterField[]).every(
    (field) => !filter[field] || answers[field](le).includes(filter[field]),
  );
