import type { Le } from '../../storage/records';
import { Choice } from './Choice';
import type { LessonFilter, LessonFilterGetters } from './lessonFilter';

const FILTER_FIELDS = [
  ['country', 'COUNTRY', 'Select a country'],
  ['city', 'CITY', 'Select a city'],
  ['subject', 'SUBJECT', 'Select a subject'],
  ['schoolLevel', 'SCHOOL LEVEL', 'Select school level'],
  ['syllabus', 'SYLLABUS', 'Select syllabus'],
] as const;

/** Option that removes the filter of a field. The field then shows its placeholder again. */
const NO_FILTER_OPTION = 'None';

type Props = {
  /** The options of each field are the values that these lessons have. */
  lessons: Le[];
  getters: LessonFilterGetters;
  filter: LessonFilter;
  onChange: (change: Partial<LessonFilter>) => void;
};

export const LessonFilterFields = ({ lessons, getters, filter, onChange }: Props) =>
  FILTER_FIELDS.map(([field, label, placeholder]) => {
    const values = lessons.flatMap(getters[field]).filter((text) => text !== undefined);
    return (
      <Choice
        key={field}
        label={label}
        placeholder={placeholder}
        options={[...new Set([NO_FILTER_OPTION, ...values])]
          .filter(Boolean)
          .map((text) => ({ value: text, text }))}
        value={filter[field]}
        onChange={(value) => onChange({ [field]: value === NO_FILTER_OPTION ? '' : value })}
      />
    );
  });
