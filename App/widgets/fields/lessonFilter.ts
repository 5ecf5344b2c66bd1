import type { Le } from '../../storage/records';

/** What a lesson is looked for by; an empty text stands for any. */
export const NO_FILTER = { country: '', city: '', subject: '', schoolLevel: '', syllabus: '' };
export type LessonFilter = typeof NO_FILTER;
export type Question = keyof LessonFilter;

/** What a lesson answers: each service names it in its own way. */
export type LessonAnswers = Record<Question, (le: Le) => (string | undefined)[]>;

export const fits = (le: Le, filter: LessonFilter, answers: LessonAnswers) =>
  (Object.keys(answers) as Question[]).every(
    (each) => !filter[each] || answers[each](le).includes(filter[each]),
  );
