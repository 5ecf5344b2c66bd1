import { Accessors } from '../../storage/Accessors';
import type { LessonFilterGetters } from '../../widgets/fields/lessonFilter';

const { LE } = Accessors;

/** Getters for lessons from the planner's API, whose fields differ from those in the library. */
export const filterValues: LessonFilterGetters = {
  country: (le) => [LE.getCountry(le)],
  city: ({ City }) => [City],
  subject: (le) => [LE.getSubject(le)],
  schoolLevel: (le) => [LE.getGrade(le)],
  syllabus: (le) => [LE.getSyllabus(le)],
};
