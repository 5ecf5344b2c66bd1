import { afterEach, expect, test, vi } from 'vitest';
import { AppConfig } from '../../shell/store/Config';
import { followLink } from './links';

afterEach(() => vi.unstubAllGlobals());

const TOPIC = '1b4e28ba-2fa1-11d2-883f-0016d3cca427';
const forum = AppConfig.forumApi;

test.each([
  ['an article', 'https://en.wikipedia.org/wiki/Leaf', 'wiki'],
  ['an article that names a topic', `https://en.wikipedia.org/wiki/${TOPIC}`, 'wiki'],
  ['a page that only speaks of the encyclopedia', 'https://x.example/?q=wikipedia.org', 'system'],
  ['a host that only sounds like it', 'https://wikipedia.org.evil.example/', 'system'],
  ['a topic', `https://x.example/t/${TOPIC.toUpperCase()}`, 'topic'],
  ['a topic in the chat', `${forum}/chat/${TOPIC}`, 'topic'],
  ['the chat', `${forum}/chat`, 'messages'],
  ['another page', 'https://x.example/chat', 'system'],
  ['a script', 'javascript:alert(1)', undefined],
  ['a file', 'file:///etc/passwd', undefined],
  ['no address', 'leaf', undefined],
])('%s', (_, address, place) => {
  const went: string[] = [];
  vi.stubGlobal('open', () => void went.push('system'));
  followLink(address, {
    viewModalWiki: () => went.push('wiki'),
    toForumTopic: () => went.push('topic'),
    toMessage: () => went.push('messages'),
  });
  expect(went).toEqual(place ? [place] : []);

  went.length = 0;
  followLink(address, {});
  expect(went).toEqual(place ? ['system'] : []);
});
