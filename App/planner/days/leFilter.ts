import { Accessors } from '../../storage/Accessors';
import type { LessonFilterGetters } from '../../widgets/fields/lessonFilter';

const { LE } = Accessors;

/** For lessons from the planner's API, which have other field names than lessons in the library. */
export const filterGetters: LessonFilterGetters = {
  country: (le) => [LE.getCountry(le)],
  city: ({ City }) => [City],
  subject: (le) => [LE.getSubject(le)],
  schoolLevel: (le) => [LE.getGrade(le)],
  syllabus: (le) => [LE.getSyllabus(le)],
};
