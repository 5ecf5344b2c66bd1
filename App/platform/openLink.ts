import { Linking } from 'react-native';
import { checkLink } from './allowedLink';

/** Throws if the link's scheme is not allowed. Links that begin with `tiro-app:` open a page of this app. */
export async function openLink(link: string): Promise<unknown> {
  checkLink(link);
  return Linking.openURL(link);
}
