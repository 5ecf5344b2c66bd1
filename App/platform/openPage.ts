import { Linking } from 'react-native';

/** Shows a web page beside the app. */
export const openPage = (address: string): Promise<unknown> => Linking.openURL(address);
