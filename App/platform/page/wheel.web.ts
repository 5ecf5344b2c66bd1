import { type RefObject, useEffect, useEffectEvent } from 'react';

type Turn = (turn: {
  factor: number;
  at: { x: number; y: number };
  /** So far a page would scroll; nothing for a pinch. */
  dy?: number;
}) => void;
type Move = (by: { dx: number; dy: number }) => void;

/** Of one notch of a usual wheel, about an eighth. */
const PER_POINT = 0.0012;

/** The wheel, and two fingers on a touch pad, zoom around the pointer, or scroll; what gets the focus comes into sight. */
export function useWheelZoom(view: RefObject<unknown>, onTurn: Turn, onMove: Move) {
  const turn = useEffectEvent(onTurn);
  const move = useEffectEvent(onMove);
  useEffect(() => {
    const element: unknown = view.current;
    if (!(element instanceof HTMLElement)) return;
    const listen = (event: WheelEvent) => {
      // Else the browser zooms the whole page on a pinch. React listens too late to prevent it.
      event.preventDefault();
      const { left, top } = element.getBoundingClientRect();
      const at = { x: event.clientX - left, y: event.clientY - top };
      // A pinch on a touch pad comes as a wheel with the control key, in much smaller steps.
      const speed = event.ctrlKey ? PER_POINT * 8 : PER_POINT;
      const dy = event.ctrlKey ? undefined : -event.deltaY;
      turn({ factor: Math.exp(-event.deltaY * speed), at, dy });
    };
    // The browser scrolls to a control that gets the focus, also where nobody could scroll back.
    const follow = () => {
      const { scrollLeft, scrollTop } = element;
      if (!scrollLeft && !scrollTop) return;
      element.scrollTo(0, 0);
      move({ dx: -scrollLeft, dy: -scrollTop });
    };
    element.addEventListener('wheel', listen, { passive: false });
    element.addEventListener('scroll', follow);
    return () => {
      element.removeEventListener('wheel', listen);
      element.removeEventListener('scroll', follow);
    };
  }, [view]);
}
