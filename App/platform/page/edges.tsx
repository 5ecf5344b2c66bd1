// What lies over the edges of the window: the system's bars, a notch, the keyboard.
import { createContext, type ReactNode, use, useEffect, useMemo, useState } from 'react';
import { Keyboard, type KeyboardEvent } from 'react-native';
import {
  initialWindowMetrics,
  SafeAreaProvider,
  useSafeAreaFrame,
  useSafeAreaInsets,
} from 'react-native-safe-area-context';
import { isAndroid } from '../device';

/** In points, as far as the edge is covered. */
export type Edges = {
  top: number;
  /** For every page and layer. */
  bottom: number;
  /** More, while the keyboard is open, for what has a field or a button at its foot. */
  keyboard: number;
};

const NONE: Edges = { top: 0, bottom: 0, keyboard: 0 };
const EdgesContext = createContext(NONE);
export const useEdges = () => use(EdgesContext);

/** Once, around the whole app. */
export const EdgesProvider = ({ children }: { children: ReactNode }) => (
  <SafeAreaProvider initialMetrics={initialWindowMetrics}>
    <Measured>{children}</Measured>
  </SafeAreaProvider>
);

function Measured({ children }: { children: ReactNode }) {
  const { top, bottom } = useSafeAreaInsets();
  const { height } = useSafeAreaFrame();
  const keyboardTop = useKeyboardTop();
  const keyboard = keyboardTop === null ? 0 : Math.max(0, height - keyboardTop - bottom);
  const edges = useMemo(
    // iOS: lists and forms make room for it themselves, and scroll to the field. Android leaves it all to the app.
    () => (isAndroid ? { top, bottom: bottom + keyboard, keyboard: 0 } : { top, bottom, keyboard }),
    [top, bottom, keyboard],
  );
  return <EdgesContext value={edges}>{children}</EdgesContext>;
}

function useKeyboardTop() {
  const [place, setPlace] = useState<number | null>(null);
  useEffect(() => {
    const move = (place: number | null, event: KeyboardEvent) => {
      Keyboard.scheduleLayoutAnimation(event);
      setPlace(place);
    };
    // Android says it only afterwards.
    const when = isAndroid ? 'Did' : 'Will';
    const listeners = [
      Keyboard.addListener(`keyboard${when}Show`, (event) =>
        move(event.endCoordinates.screenY, event),
      ),
      Keyboard.addListener(`keyboard${when}Hide`, (event) => move(null, event)),
    ];
    return () => listeners.forEach((listener) => listener.remove());
  }, []);
  return place;
}
