import type { Hub } from '../storage/records';
import { showAlert } from '../widgets/layers/showAlert';

/** A new hub; some have 0. */
export const NOT_RUNNING = 1;
export const RUNNING = 2;
export const ENDED = 3;

/** Tells the user why nothing happens, when it is so. */
export function refusesEnded({ Status }: Partial<Hub>, message: string) {
  if (Status !== ENDED) return false;
  void showAlert('This hub has ended', message);
  return true;
}

/** `destructive`: what cannot be taken back has a red button. */
export async function isConfirmed(
  title: string,
  message: string,
  style: 'default' | 'destructive' = 'default',
) {
  const answer = await showAlert(title, message, [
    { text: 'Cancel', style: 'cancel' },
    { text: 'OK', style },
  ]);
  return answer === 'OK';
}
