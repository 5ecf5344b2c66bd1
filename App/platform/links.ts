// Links of the app's scheme, as the system hands them over. Answers of sign-in providers come the same way.
import { Linking } from 'react-native';
import { wasRestarted } from './restart';

const isOurs = (url: string) => url.startsWith('tiro-app://');

let launched = false;
let arrived: string | undefined;

/** The link that was not asked for yet: the newest that arrived, else the one that launched the app. */
export async function takeLink(): Promise<string | undefined> {
  const isFirst = !launched && !wasRestarted();
  launched = true;
  const link = arrived ?? (isFirst ? await Linking.getInitialURL() : null);
  arrived = undefined;
  return link && isOurs(link) ? link : undefined;
}

/** It waits as if it had just come. */
export const holdLink = (link: string) => {
  arrived = link;
};

export function onLink(listener: () => void): () => void {
  const subscription = Linking.addEventListener('url', ({ url }) => {
    if (!isOurs(url)) return;
    arrived = url;
    listener();
  });
  return () => subscription.remove();
}
