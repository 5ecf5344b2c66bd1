import type { Le } from '../../storage/records';
import { Choice } from './Choice';
import type { LessonAnswers, LessonFilter } from './lessonFilter';

const QUESTIONS = [
  ['country', 'COUNTRY', 'Select a country'],
  ['city', 'CITY', 'Select a city'],
  ['subject', 'SUBJECT', 'Select a subject'],
  ['schoolLevel', 'SCHOOL LEVEL', 'Select school level'],
  ['syllabus', 'SYLLABUS', 'Select syllabus'],
] as const;

/** Option that removes a filter. The field then shows its placeholder again. */
const NONE = 'None';

type Props = {
  /** The options of each field are the values that these lessons have. */
  lessons: Le[];
  answers: LessonAnswers;
  filter: LessonFilter;
  onChange: (change: Partial<LessonFilter>) => void;
};

export const LessonChoices = ({ lessons, answers, filter, onChange }: Props) =>
  QUESTIONS.map(([question, label, placeholder]) => {
    const found = lessons.flatMap(answers[question]).filter((text) => text !== undefined);
    return (
      <Choice
        key={question}
        label={label}
        placeholder={placeholder}
        options={[...new Set([NONE, ...found])]
          .filter(Boolean)
          .map((text) => ({ value: text, text }))}
        value={filter[question]}
        onChange={(value) => onChange({ [question]: value === NONE ? '' : value })}
      />
    );
  });
