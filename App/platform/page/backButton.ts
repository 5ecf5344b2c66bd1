import { BackHandler } from 'react-native';

export type BackSteps = {
  /** Goes one step back within the app. Returns false if no step is left, and the system then leaves the app. */
  goBack: () => boolean;
  /** Returns how many steps `goBack` can go back. */
  countBackSteps: () => number;
  /** Calls the listener whenever the result of `countBackSteps` may have changed. */
  listen: (listener: () => void) => () => void;
};

export function listenToBackButton({ goBack }: BackSteps): () => void {
  const subscription = BackHandler.addEventListener('hardwareBackPress', goBack);
  return () => subscription.remove();
}
