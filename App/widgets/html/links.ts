import { LINK_ADDRESS } from '../../platform/linkAddress';
import { openLink } from '../../platform/openLink';
import { AppConfig } from '../../shell/store/Config';

const ENCYCLOPEDIAS = ['wikipedia.org', 'britannica.com', 'newworldencyclopedia.org'];
const TOPIC_ID = /[\da-f]{8}-[\da-f]{4}-[\da-f]{4}-[\da-f]{4}-[\da-f]{12}/i;

export type LinkHandlers = {
  /** Opens the preview of an encyclopedia's page. */
  viewModalWiki?: (title: string, address: string) => void;
  /** Opens a topic of the forum. */
  toForumTopic?: (topicId: string) => void;
  /** Opens the forum's messages. */
  toMessage?: (origin: 'fromLesson') => void;
};

/** Nothing for what is no address. */
export function parsed(address: string) {
  try {
    return new URL(address);
  } catch {
    return null;
  }
}

function isChat({ host, pathname }: URL) {
  const forum = parsed(AppConfig.forumApi);
  const chat = `${forum?.pathname.replace(/\/$/, '')}/chat`;
  return host === forum?.host && pathname.startsWith(chat);
}

/** Where a pressed link leads: the first place that knows it. */
export function followLink(address: string, handlers: LinkHandlers) {
  const url = parsed(address);
  if (!url || !LINK_ADDRESS.test(url.href)) return;
  const isEncyclopedia = ENCYCLOPEDIAS.some(
    (domain) => url.hostname === domain || url.hostname.endsWith(`.${domain}`),
  );
  const [topicId] = TOPIC_ID.exec(address) ?? [];
  if (isEncyclopedia && handlers.viewModalWiki) handlers.viewModalWiki('Wikipedia', address);
  else if (topicId && handlers.toForumTopic) handlers.toForumTopic(topicId);
  else if (isChat(url) && handlers.toMessage) handlers.toMessage('fromLesson');
  else
    openLink(address).catch((error) => __DEV__ && console.warn('Unable to open the link', error));
}
