import type { Le } from '../../storage/records';

/** A filter that all lessons match: '' means any value. */
export const NO_FILTER = { country: '', city: '', subject: '', schoolLevel: '', syllabus: '' };
export type LessonFilter = typeof NO_FILTER;
export type FilterField = keyof LessonFilter;

/**
 * For each field of the filter, a function that reads the lesson's values for this field. Each feature has its own
 * functions, because the features' APIs use different names for the fields of a lesson.
 */
export type LessonFilterGetters = Record<FilterField, (le: Le) => (string | undefined)[]>;

export const matchesFilter = (le: Le, filter: LessonFilter, getters: LessonFilterGetters) =>
  (Object.keys(getters) as FilterField[]).every(
    (field) => !filter[field] || getters[field](le).includes(filter[field]),
  );
