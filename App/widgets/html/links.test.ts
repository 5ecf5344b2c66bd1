import { afterEach, expect, test, vi } from 'vitest';
import { AppConfig } from '../../shell/store/Config';
import { followLink } from './links';

afterEach(() => vi.unstubAllGlobals());

const TOPIC_ID = '1b4e28ba-2fa1-11d2-883f-0016d3cca427';
const forum = AppConfig.forumApi;
const BROWSER_TAB = 'a new browser tab';

test.each([
  ['an encyclopedia article', 'the preview of the article', 'https://en.wikipedia.org/wiki/Leaf'],
  [
    'an encyclopedia article with a topic id in its URL',
    'the preview of the article',
    `https://en.wikipedia.org/wiki/${TOPIC_ID}`,
  ],
  [
    'a page with "wikipedia.org" in its query string',
    BROWSER_TAB,
    'https://x.example/?q=wikipedia.org',
  ],
  [
    'a host whose name only starts with "wikipedia.org"',
    BROWSER_TAB,
    'https://wikipedia.org.evil.example/',
  ],
  ['a forum topic', 'the forum topic', `https://x.example/t/${TOPIC_ID.toUpperCase()}`],
  ['a forum topic with a chat URL', 'the forum topic', `${forum}/chat/${TOPIC_ID}`],
  ['the forum chats', 'the list of chats', `${forum}/chat`],
  ['any other page', BROWSER_TAB, 'https://x.example/chat'],
  ['a script', 'nothing', 'javascript:alert(1)'],
  ['a local file', 'nothing', 'file:///etc/passwd'],
  ['an invalid URL', 'nothing', 'leaf'],
])('a link to %s opens %s', (_, expected, url) => {
  const opened: string[] = [];
  vi.stubGlobal('open', () => void opened.push(BROWSER_TAB));
  followLink(url, {
    viewModalWiki: () => opened.push('the preview of the article'),
    toForumTopic: () => opened.push('the forum topic'),
    toMessage: () => opened.push('the list of chats'),
  });
  expect(opened).toEqual(expected === 'nothing' ? [] : [expected]);

  // A page without handlers opens all allowed links in the browser.
  opened.length = 0;
  followLink(url, {});
  expect(opened).toEqual(expected === 'nothing' ? [] : [BROWSER_TAB]);
});
