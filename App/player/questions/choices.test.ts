import { expect, test } from 'vitest';
import { formatAnswer, parseSelectedIds, sortById, toggleChoice } from './choices';

const choices = sortById([
  { Id: 12, MCQId: 5 },
  { Id: 9, MCQId: 5 },
]);

test('the selected choices are saved as JSON in the answer, and can be read from it again', () => {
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
])(
  'in a %s question (type %i) with the choices %j selected, pressing choice %i leads to the selection %j',
  (_name, Type, before, id, after) => {
    expect(toggleChoice({ Type }, new Set(before), id)).toEqual(new Set(after));
  },
);

test('in a question of an unsupported type, no choice can be selected', () => {
  expect(toggleChoice({ Type: 3 }, new Set([9]), 12)).toBeUndefined();
});
