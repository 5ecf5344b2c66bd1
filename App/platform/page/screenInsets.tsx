import { createContext, type ReactNode, use, useEffect, useMemo, useState } from 'react';
import { Keyboard, type KeyboardEvent } from 'react-native';
import {
  initialWindowMetrics,
  SafeAreaProvider,
  useSafeAreaFrame,
  useSafeAreaInsets,
} from 'react-native-safe-area-context';
import { isAndroid } from '../device';

/** How far the system's bars, a notch and the keyboard cover the window, in points. */
export type ScreenInsets = {
  top: number;
  /** On Android this includes the open keyboard. */
  bottom: number;
  /** On iOS, what the open keyboard covers in addition to `bottom`. Always 0 on Android. */
  keyboard: number;
};

const NO_INSETS: ScreenInsets = { top: 0, bottom: 0, keyboard: 0 };
const ScreenInsetsContext = createContext(NO_INSETS);
export const useScreenInsets = () => use(ScreenInsetsContext);

export const ScreenInsetsProvider = ({ children }: { children: ReactNode }) => (
  <SafeAreaProvider initialMetrics={initialWindowMetrics}>
    <SystemInsetsProvider>{children}</SystemInsetsProvider>
  </SafeAreaProvider>
);

function SystemInsetsProvider({ children }: { children: ReactNode }) {
  const { top, bottom } = useSafeAreaInsets();
  const { height } = useSafeAreaFrame();
  const keyboardTop = useKeyboardTop();
  const keyboard = keyboardTop === null ? 0 : Math.max(0, height - keyboardTop - bottom);
  const insets = useMemo(
    // On Android, `bottom` includes the keyboard, so that the keyboard covers no page. On iOS, lists and forms avoid
    // the keyboard themselves.
    () => (isAndroid ? { top, bottom: bottom + keyboard, keyboard: 0 } : { top, bottom, keyboard }),
    [top, bottom, keyboard],
  );
  return <ScreenInsetsContext value={insets}>{children}</ScreenInsetsContext>;
}

function useKeyboardTop() {
  const [keyboardTop, setKeyboardTop] = useState<number | null>(null);
  useEffect(() => {
    const updateKeyboardTop = (newTop: number | null, event: KeyboardEvent) => {
      Keyboard.scheduleLayoutAnimation(event);
      setKeyboardTop(newTop);
    };
    // iOS sends an event before the keyboard opens or closes, Android only afterwards.
    const timing = isAndroid ? 'Did' : 'Will';
    const listeners = [
      Keyboard.addListener(`keyboard${timing}Show`, (event) =>
        updateKeyboardTop(event.endCoordinates.screenY, event),
      ),
      Keyboard.addListener(`keyboard${timing}Hide`, (event) => updateKeyboardTop(null, event)),
    ];
    return () => listeners.forEach((listener) => listener.remove());
  }, []);
  return keyboardTop;
}
