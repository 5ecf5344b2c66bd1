import { expect, test } from 'vitest';
import { formatAnswer, parseSelectedIds, sortById, toggleChoice } from './choices';

const choices = sortById([
  { Id: 12, MCQId: 5 },
  { Id: 9, MCQId: 5 },
]);

test('a multiple-choice answer lists all choices, and its ids may be numbers or strings', () => {
  const answer = formatAnswer(choices, new Set([12]));
  expect(answer).toBe('[{"MCQId":5,"Id":9,"selected":false},{"MCQId":5,"Id":12,"selected":true}]');
  expect(parseSelectedIds(answer)).toEqual(new Set([12]));
  expect(parseSelectedIds('[{"Id":"9","selected":true}]')).toEqual(new Set([9]));
  expect(parseSelectedIds('In its thick stem')).toEqual(new Set());
});

test.each([
  [1, [9], 12, [12]],
  [1, [9], 9, [9]],
  [2, [9], 12, [9, 12]],
  [2, [9, 12], 9, [12]],
  [3, [9], 12, undefined],
])(
  'in a question of type %i with %j selected, a press on %i changes the selection to %j',
  (Type, before, id, after) => {
    expect(toggleChoice({ Type }, new Set(before), id)).toEqual(after && new Set(after));
  },
);
