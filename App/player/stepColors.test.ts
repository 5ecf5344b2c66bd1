import { expect, test } from 'vitest';
import { getStepColor, textColorOn } from './stepColors';

test.each([
  ['#5F9CD4', 1, '#5F9CD4'],
  ['rgba(24, 66, 151, 1)', 1, 'rgba(24, 66, 151,0.675)'],
  ['rgb(24, 66, 151)', 3, 'rgba(24, 66, 151,0.675)'],
  ['teal', 1, '#d2d2d2'],
  ['#5F9CD4', 2, '#d2d2d2'],
  ['#5F9CD4', 0, '#d2d2d2'],
])('in a phase with the colour %s, step %i gets the colour %s', (color, stepNo, expected) => {
  expect(getStepColor(color, stepNo)).toBe(expected);
});

test.each([
  ['rgba(24, 66, 151, 1)', '#ffffff'],
  ['rgba(255, 151, 0, 1)', '#101828'],
  ['#FDE047', '#101828'],
  ['teal', '#ffffff'],
])('on the background %s, the text colour is %s', (color, expected) => {
  expect(textColorOn(color)).toBe(expected);
});
