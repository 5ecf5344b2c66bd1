import { shareAsync } from 'expo-sharing';
import { shownAddress } from './Utils';

/** Opens a file of this device with an app that the user chooses. */
export async function viewDocument(address: string, _name: string) {
  const { shown } = await shownAddress(address);
  await shareAsync(shown);
}
