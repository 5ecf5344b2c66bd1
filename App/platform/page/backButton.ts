import { BackHandler } from 'react-native';

export type BackSteps = {
  /** Goes one step back within the app. Returns false if no step is left: then the system leaves the app. */
  goBack: () => boolean;
  countSteps: () => number;
  /** Calls the listener whenever `count` may have changed. */
  listen: (listener: () => void) => () => void;
};

export function listenToBackButton({ goBack }: BackSteps): () => void {
  const subscription = BackHandler.addEventListener('hardwareBackPress', goBack);
  return () => subscription.remove();
}
