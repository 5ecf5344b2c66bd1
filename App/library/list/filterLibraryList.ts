import { Accessors } from '../../storage/Accessors';
import type { Le } from '../../storage/records';
import type { LeFilter } from '../UiLeSlice';

export function matchesSearchWords(le: Le, { name }: Pick<LeFilter, 'name'>): boolean {
  if (!Array.isArray(name)) return false;
  const texts = [le.Name, le.SessionName, Accessors.LE.getSubject(le)].map(
    (text) => text?.toLowerCase() ?? '',
  );
  return name.some((word) => texts.some((text) => text.includes(word)));
}

/** What the device finds by itself; with a network the service has searched already. */
export function filterLibraryList(list: Le[], filter: LeFilter, isOnline: boolean): Le[] {
  if (isOnline || !filter.name?.length) return list;
  const nameOf = (le: Le) => le.Name ?? '';
  return list
    .filter((le) => matchesSearchWords(le, filter))
    .sort((one, other) => (nameOf(one) < nameOf(other) ? -1 : Number(nameOf(one) > nameOf(other))));
}

/** A choice counts by its name: that is all that the entries of a list carry. */
const fits = (wanted: string | undefined, ...texts: (string | undefined)[]) =>
  !wanted || texts.some((text) => text?.toLowerCase() === wanted.toLowerCase());

/** The choices of the advanced filter, where no service goes by them: in folders, and without a network. */
export function filterByChoices(list: Le[], filter: LeFilter): Le[] {
  const { country, city, subject, schoolLevel, syllabus } = filter;
  const place = city && city.CityExtId ? city.CityName : undefined;
  if (!country && !place && !subject && !schoolLevel && !syllabus) return list;
  return list.filter(
    (le) =>
      fits(country ? country.CountryName : undefined, le.Country) &&
      fits(place, le.City) &&
      fits(subject ? subject.Name : undefined, le.SubjectName, le.Subject) &&
      fits(schoolLevel ? schoolLevel.Name : undefined, le.GradeName, le.SchoolLevel) &&
      fits(syllabus ? syllabus.Name : undefined, le.SyllabusName, le.Syllabus),
  );
}

/** Whether a list may be shorter than what there is. */
export const isNarrowed = (filter: LeFilter) => Boolean(filter.name?.length) || isFiltered(filter);

/** The words searched for do not count: the search box shows them. */
export const isFiltered = ({ country, city, subject, schoolLevel, syllabus }: LeFilter) =>
  Boolean(country || (city && city.CityExtId) || subject || schoolLevel || syllabus);
