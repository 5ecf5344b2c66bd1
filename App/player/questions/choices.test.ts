import { expect, test } from 'vitest';
import { formatAnswer, parseSelectedIds, sortById, toggleChoice } from './choices';

const choices = sortById([
  { Id: 12, MCQId: 5 },
  { Id: 9, MCQId: 5 },
]);

test('the selected choices can be read from a multiple-choice answer, even if its ids are strings', () => {
  const answer = formatAnswer(choices, new Set([12]));
  expect(answer).toBe('[{"MCQId":5,"Id":9,"selected":false},{"MCQId":5,"Id":12,"selected":true}]');
  expect(parseSelectedIds(answer)).toEqual(new Set([12]));
  expect(parseSelectedIds('[{"Id":"9","selected":true}]')).toEqual(new Set([9]));
  expect(parseSelectedIds('In its thick stem')).toEqual(new Set());
});

test.each([
  ['single-choice', 1, [9], 12, [12]],
  ['single-choice', 1, [9], 9, [9]],
  ['multiple-choice', 2, [9], 12, [9, 12]],
  ['multiple-choice', 2, [9, 12], 9, [12]],
  ['unsupported', 3, [9], 12, undefined],
])(
  'in a question of the %s type (%i) with the choices %j selected, pressing choice %i changes the selection to %j',
  (_name, Type, before, id, after) => {
    expect(toggleChoice({ Type }, new Set(before), id)).toEqual(after && new Set(after));
  },
);
