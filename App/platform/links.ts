// Links of the app's scheme, as the system hands them over.
import { Linking } from 'react-native';

let launched = false;
let arrived: string | undefined;

/** The link that was not asked for yet: the newest that arrived, else the one that launched the app. */
export async function takeLink(): Promise<string | undefined> {
  const link = arrived ?? (launched ? undefined : await Linking.getInitialURL());
  launched = true;
  arrived = undefined;
  return link ?? undefined;
}

export function onLink(listener: () => void): () => void {
  const subscription = Linking.addEventListener('url', ({ url }) => {
    arrived = url;
    listener();
  });
  return () => subscription.remove();
}
