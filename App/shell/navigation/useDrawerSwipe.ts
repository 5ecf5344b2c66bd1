import { useRef, useState } from 'react';
import { PanResponder, type PanResponderGestureState } from 'react-native';

/** Where a swipe that opens must begin, and how far or how fast one must go to count. */
const EDGE = 32;
const FAR = 60;
const FAST = 0.5;

type Props = {
  open: boolean;
  locked: boolean;
  width: number;
  /** The finger is at this part of the way: 0 is closed, 1 is open. */
  follow: (part: number) => void;
  letGo: (open: boolean) => void;
};

const isSideways = ({ dx, dy }: PanResponderGestureState) =>
  Math.abs(dx) > 10 && Math.abs(dx) > 2 * Math.abs(dy);

/** The menu follows the finger, in from the edge and out again. */
export function useDrawerSwipe(props: Props) {
  const latest = useRef(props);
  latest.current = props;
  const [{ panHandlers }] = useState(() => {
    const end = (_event: unknown, { dx, vx }: PanResponderGestureState) => {
      const { open, letGo } = latest.current;
      const moved = Math.abs(dx) > FAR || Math.abs(vx) > FAST;
      letGo(moved ? dx > 0 : open);
    };
    return PanResponder.create({
      onMoveShouldSetPanResponderCapture: (_event, gesture) => {
        const { open, locked } = latest.current;
        return isSideways(gesture) && (open || (!locked && gesture.x0 < EDGE && gesture.dx > 0));
      },
      onPanResponderMove: (_event, { dx }) => {
        const { open, width, follow } = latest.current;
        follow(Math.min(1, Math.max(0, Number(open) + dx / width)));
      },
      onPanResponderRelease: end,
      onPanResponderTerminate: end,
    });
  });
  return panHandlers;
}
