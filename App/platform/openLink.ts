import { Linking } from 'react-native';
import { checkLink } from './linkAddress';

/** Hands a link to whatever opens its kind: a browser, the mail or phone app, or this app itself. */
export async function openLink(address: string): Promise<unknown> {
  checkLink(address);
  return Linking.openURL(address);
}
