import { Linking } from 'react-native';
import { wasRestarted } from './restart';

/** Sign-in providers return to the app with links of other schemes. Those are handled by signInProvider.ts. */
const isOurs = (url: string) => url.startsWith('tiro-app://');

let launched = false;
let arrived: string | undefined;

/** Returns the newest link that the app was opened with. Each link is returned only once. */
export async function takeLink(): Promise<string | undefined> {
  const isFirst = !launched && !wasRestarted();
  launched = true;
  const link = arrived ?? (isFirst ? await Linking.getInitialURL() : null);
  arrived = undefined;
  return link && isOurs(link) ? link : undefined;
}

/** Makes `takeLink` return this link once more. */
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
