import { Accessors } from '../../storage/Accessors';
import type { Le } from '../../storage/records';
import type { HubLeFilter } from '../UiHubsSlice';

type Choice = Exclude<keyof HubLeFilter, 'name'>;

/** A lesson as the hub service offers it. */
const valuesOf: Record<Choice, (le: Le) => (string | undefined)[]> = {
  country: (le) => [le.CountryName],
  city: (le) => [le.CityName],
  subject: (le) => [le.SubjectName],
  schoolLevel: (le) => (le.SchoolLevels ?? []).map(({ Name }) => Name),
  syllabus: (le) => (le.Syllabi ?? []).map(({ Name }) => Name),
};
const CHOICES = Object.keys(valuesOf) as Choice[];

/** What there is to choose from, in the order in which the lessons bring it up. */
export const optionsOf = (les: Le[], choice: Choice) => [
  ...new Set(les.flatMap(valuesOf[choice]).filter((value): value is string => !!value)),
];

export function filterHubLes(les: Le[], filter: HubLeFilter) {
  const name = filter.name.toLowerCase();
  const nameOf = Accessors.LE.getName;
  return les
    .filter(
      (le) =>
        nameOf(le).toLowerCase().includes(name) &&
        CHOICES.every((choice) => !filter[choice] || valuesOf[choice](le).includes(filter[choice])),
    )
    .sort((a, b) => Number(nameOf(a) > nameOf(b)) - Number(nameOf(a) < nameOf(b)));
}
