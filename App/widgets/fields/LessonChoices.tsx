import type { Le } from '../../storage/records';
import { Choice } from './Choice';
import type { LessonAnswers, LessonFilter } from './lessonFilter';

const FILTER_FIELDS = [
  ['country', 'COUNTRY', 'Select a country'],
  ['city', 'CITY', 'Select a city'],
  ['subject', 'SUBJECT', 'Select a subject'],
  ['schoolLevel', 'SCHOOL LEVEL', 'Select school level'],
  ['syllabus', 'SYLLABUS', 'Select syllabus'],
] as const;

/** Option that removes a filter. The field then shows its placeholder again. */
const NO_FILTER_OPTION = 'None';

type Props = {
  /** The options of each field are the values that these lessons have. */
  lessons: Le[];
  answers: LessonAnswers;
  filter: LessonFilter;
  onChange: (change: Partial<LessonFilter>) => void;
};

export const LessonChoices = ({ lessons, answers, filter, onChange }: Props) =>
  FILTER_FIELDS.map(([field, label, placeholder]) => {
    const values = lessons.flatMap(answers[field]).filter((text) => text !== undefined);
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
