import { afterEach, expect, test, vi } from 'vitest';
import { AppConfig } from '../../shell/store/Config';
import { followLink } from './links';

afterEach(() => vi.unstubAllGlobals());

const TOPIC = '1b4e28ba-2fa1-11d2-883f-0016d3cca427';
const forum = AppConfig.forumApi;

test.each([
  ['an encyclopedia article', 'https://en.wikipedia.org/wiki/Leaf', 'wiki'],
  [
    'an encyclopedia article with a topic id in its URL',
    `https://en.wikipedia.org/wiki/${TOPIC}`,
    'wiki',
  ],
  [
    'a page with "wikipedia.org" in its query string',
    'https://x.example/?q=wikipedia.org',
    'system',
  ],
  [
    'a host whose name only starts with "wikipedia.org"',
    'https://wikipedia.org.evil.example/',
    'system',
  ],
  ['a forum topic', `https://x.example/t/${TOPIC.toUpperCase()}`, 'topic'],
  ['a forum topic with a chat URL', `${forum}/chat/${TOPIC}`, 'topic'],
  ['the forum chats', `${forum}/chat`, 'messages'],
  ['any other page', 'https://x.example/chat', 'system'],
  ['a script', 'javascript:alert(1)', undefined],
  ['a local file', 'file:///etc/passwd', undefined],
  ['an invalid URL', 'leaf', undefined],
])(
  'a link to %s is opened in the right place, or ignored if its URL is not allowed',
  (_, url, expected) => {
    const openedIn: string[] = [];
    vi.stubGlobal('open', () => void openedIn.push('system'));
    followLink(url, {
      viewModalWiki: () => openedIn.push('wiki'),
      toForumTopic: () => openedIn.push('topic'),
      toMessage: () => openedIn.push('messages'),
    });
    expect(openedIn).toEqual(expected ? [expected] : []);

    openedIn.length = 0;
    followLink(url, {});
    expect(openedIn).toEqual(expected ? ['system'] : []);
  },
);
