import { expect, test } from 'vitest';
import { removeHtml, removeSpecialCharacters, toHtml } from './typedText';

test('toHtml escapes HTML characters and converts line breaks to <br>', () => {
  expect(toHtml('If a<b and b>c,\n& &lt; stays')).toBe(
    'If a&lt;b and b&gt;c,<br>&amp; &amp;lt; stays',
  );
});

test.each([
  ['<b>Trip</b> to <a href="x">town</a>', 'Trip to town'],
  ['salt &amp; pepper', 'salt  pepper'],
  ['3 < 5, M&M', '3 < 5, M&M'],
])(
  'HTML tags and entities are removed from a title, other characters are kept: %j',
  (typed, title) => {
    expect(removeHtml(typed)).toBe(title);
  },
);

test.each([
  ['#Year 5', '#Year 5'],
  ['a+b#c', 'abc'],
])(
  'special characters are removed from the tag of a topic, except a hash at the beginning: %j',
  (typed, tag) => {
    expect(removeSpecialCharacters(typed)).toBe(tag);
  },
);
