import { BackHandler } from 'react-native';

export type BackSteps = {
  /** Takes one, and answers whether there was one; else the system leaves the app. */
  take: () => boolean;
  count: () => number;
  /** Calls the listener whenever their number may have changed. */
  listen: (listener: () => void) => () => void;
};

export function listenToBackButton({ take }: BackSteps): () => void {
  const subscription = BackHandler.addEventListener('hardwareBackPress', take);
  return () => subscription.remove();
}
