import { expect, test } from 'vitest';
import type { Le } from '../../storage/records';
import { INITIAL_STATE } from '../UiLeSlice';
import { applyAdvancedFilter, filterLibraryList } from './filterLibraryList';
import { splitSearchText } from './searchWords';

const { filter } = INITIAL_STATE;
const list: Le[] = [
  { Id: 1, Name: 'rock pools', Subject: 'Science' },
  { Id: 2, Name: 'Rock Cycles', SubjectName: 'Science', SessionName: 'Year 5', Country: 'France' },
  { Id: 3, Name: 'Drums', Subject: 'Music', GradeName: 'Grade 4' },
  { Id: 4, Name: 'Angles', Subject: 'Mathematics' },
];
const ids = (les: Le[]) => les.map((le) => le.Id);

test.each([
  ['Rock  Music', ['rock', '', 'music'], ['rock', 'music']],
  ['Hello, 地球 a', ['hello,', '地球', 'a'], ['hello', '地', '球']],
  ['a b c', ['a', 'b', 'c'], []],
])(
  'the search text "%s" is split into different words online and offline',
  (text, online, offline) => {
    expect(splitSearchText(text, true)).toEqual(online);
    expect(splitSearchText(text, false)).toEqual(offline);
  },
);

test('offline, a search finds lessons by their name, session or subject', () => {
  const search = (...name: string[]) => ids(filterLibraryList(list, { ...filter, name }, false));
  expect(search('rock', 'music')).toEqual([3, 2, 1]);
  expect(search('year', '')).toEqual([2]);
  expect(search()).toEqual([1, 2, 3, 4]);
  expect(filterLibraryList(list, { ...filter, name: ['drums'] }, true)).toBe(list);
});

test('the advanced filter finds the lessons that have the selected subject and country', () => {
  const science = { Id: 7, Name: 'Science' };
  const France = { CountryCode: 'FR', CountryName: 'France' };
  const anyCity = { CityName: 'None', CityExtId: '' };
  expect(applyAdvancedFilter(list, { ...filter, city: anyCity })).toBe(list);
  expect(ids(applyAdvancedFilter(list, { ...filter, subject: science }))).toEqual([1, 2]);
  expect(
    ids(applyAdvancedFilter(list, { ...filter, subject: science, country: France, city: anyCity })),
  ).toEqual([2]);
});
