import { expect, test } from 'vitest';
import { htmlOf, plainTag, withoutHtml } from './typedText';

test('what is typed is read as it was typed, markup and lines included', () => {
  expect(htmlOf('If a<b and b>c,\n& &lt; stays')).toBe(
    'If a&lt;b and b&gt;c,<br>&amp; &amp;lt; stays',
  );
});

test.each([
  ['<b>Trip</b> to <a href="x">town</a>', 'Trip to town'],
  ['salt &amp; pepper', 'salt  pepper'],
  ['3 < 5, M&M', '3 < 5, M&M'],
])('a title loses its HTML: %j', (typed, title) => {
  expect(withoutHtml(typed)).toBe(title);
});

test.each([
  ['#Year 5', '#Year 5'],
  ['a+b#c', 'abc'],
])('a tag has no special characters: %j', (typed, tag) => {
  expect(plainTag(typed)).toBe(tag);
});
