import { expect, test } from 'vitest';
import { postHtml } from './topics/postHtml';
import { plainTag, withoutHtml } from './typedText';

test.each([
  ['one\ntwo', 'one<br>two'],
  ['if x<y then', 'if x&lt;y then'],
  ['<p>Bring <b>boots</b>\n</p>', '<p>Bring <b>boots</b>\n</p>'],
])('a post that was written as %j is shown as %j', (written, shown) => {
  expect(postHtml(written)).toBe(shown);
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
