import { ALLOWED_LINK } from '../../platform/allowedLink';
import { openLink } from '../../platform/openLink';
import { AppConfig } from '../../shell/store/Config';

const ENCYCLOPEDIA_HOSTS = ['wikipedia.org', 'britannica.com', 'newworldencyclopedia.org'];
const TOPIC_ID = /[\da-f]{8}-[\da-f]{4}-[\da-f]{4}-[\da-f]{4}-[\da-f]{12}/i;

export type LinkHandlers = {
  /** Opens the preview of an encyclopedia article. */
  viewModalWiki?: (title: string, url: string) => void;
  toForumTopic?: (topicId: string) => void;
  /** Opens the list of chats in the forum. */
  toMessage?: (origin: 'fromLesson') => void;
};

/** Parses a URL. Returns null if it is invalid. */
export function parseUrl(url: string) {
  try {
    return new URL(url);
  } catch {
    return null;
  }
}

function isChatUrl({ host, pathname }: URL) {
  const forum = parseUrl(AppConfig.forumApi);
  const chat = `${forum?.pathname.replace(/\/$/, '')}/chat`;
  return host === forum?.host && pathname.startsWith(chat);
}

/**
 * Opens a link with the first handler that supports it, or else outside of the app. Ignores URLs that aren't allowed.
 */
export function followLink(url: string, handlers: LinkHandlers) {
  const parsedUrl = parseUrl(url);
  if (!parsedUrl || !ALLOWED_LINK.test(parsedUrl.href)) return;
  const isEncyclopedia = ENCYCLOPEDIA_HOSTS.some(
    (domain) => parsedUrl.hostname === domain || parsedUrl.hostname.endsWith(`.${domain}`),
  );
  const [topicId] = TOPIC_ID.exec(url) ?? [];
  if (isEncyclopedia && handlers.viewModalWiki) handlers.viewModalWiki('Wikipedia', url);
  else if (topicId && handlers.toForumTopic) handlers.toForumTopic(topicId);
  else if (isChatUrl(parsedUrl) && handlers.toMessage) handlers.toMessage('fromLesson');
  else openLink(url).catch((error) => __DEV__ && console.warn('Unable to open the link', error));
}
