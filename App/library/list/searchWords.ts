import type { LeFilter } from '../UiLeSlice';

/**
 * Matches single Chinese characters, and words of at least two letters: a single letter would find too many lessons.
 */
const OFFLINE_WORD_PATTERN =
  /[\u4E00-\u9FCC\u3400-\u4DB5\uFA0E\uFA0F\uFA11\uFA13\uFA14\uFA1F\uFA21\uFA23\uFA24\uFA27-\uFA29\u{20000}-\u{2A6D6}\u{2A700}-\u{2B734}\u{2B740}-\u{2B81D}]|\w{2,}/gu;

/** Splits a search text into words. When online, splits only at spaces, because the server splits the text further. */
export function splitSearchText(text: string, isOnline: boolean): string[] {
  const lower = text.toLowerCase();
  return isOnline ? lower.split(' ') : (lower.match(OFFLINE_WORD_PATTERN) ?? []);
}

export const joinSearchWords = (words: LeFilter['name']) =>
  Array.isArray(words) ? words.join(' ') : '';
