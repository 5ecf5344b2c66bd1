import { Linking } from 'react-native';
import { wasRestarted } from './restart';

/** False for the links with which Google and Facebook return to the app after a sign-in: see signInProvider.ts. */
const isAppLink = (url: string) => url.startsWith('tiro-app://');

let isLaunchLinkTaken = false;
let newestLink: string | undefined;

/** Returns the newest link that has opened the app; undefined if there is none. Returns each link only once. */
export async function takeAppLink(): Promise<string | undefined> {
  const hasLaunchLink = !isLaunchLinkTaken && !wasRestarted();
  isLaunchLinkTaken = true;
  const link = newestLink ?? (hasLaunchLink ? await Linking.getInitialURL() : null);
  newestLink = undefined;
  return link && isAppLink(link) ? link : undefined;
}

/** Makes `takeAppLink` return this link once more. */
export const putAppLinkBack = (link: string) => {
  newestLink = link;
};

export function onAppLink(listener: () => void): () => void {
  const subscription = Linking.addEventListener('url', ({ url }) => {
    if (!isAppLink(url)) return;
    newestLink = url;
    listener();
  });
  return () => subscription.remove();
}
