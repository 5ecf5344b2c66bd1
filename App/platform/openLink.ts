import { Linking } from 'react-native';

/** Hands a link to whatever opens its kind: a browser, the mail or phone app, or this app itself. */
export const openLink = (address: string): Promise<unknown> => Linking.openURL(address);
