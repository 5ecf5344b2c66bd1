import { type RefObject, useEffect, useEffectEvent } from 'react';

type ZoomListener = (zoom: {
  factor: number;
  at: { x: number; y: number };
  /** Scroll distance in pixels; undefined for a pinch on a touchpad. */
  dy?: number;
}) => void;
type ScrollListener = (distance: { dx: number; dy: number }) => void;

/** Exponent of the zoom factor for each scrolled pixel. One notch of a usual mouse wheel zooms by about 12 %. */
const ZOOM_PER_PIXEL = 0.0012;

/**
 * Calls `onZoom` when the user turns the mouse wheel, or scrolls or pinches on a touchpad. Calls `onScroll` when the
 * browser has scrolled to a control that has got the focus.
 */
export function useWheelZoom(
  view: RefObject<unknown>,
  onZoom: ZoomListener,
  onScroll: ScrollListener,
) {
  const notifyZoom = useEffectEvent(onZoom);
  const notifyScroll = useEffectEvent(onScroll);
  useEffect(() => {
    const element: unknown = view.current;
    if (!(element instanceof HTMLElement)) return;
    const onWheel = (event: WheelEvent) => {
      // Keeps a pinch from zooming the whole page. A React prop `onWheel` could not prevent it, because React's
      // listener is passive.
      event.preventDefault();
      const { left, top } = element.getBoundingClientRect();
      const at = { x: event.clientX - left, y: event.clientY - top };
      // Browsers report a pinch on a touchpad as a turn of the wheel with the Ctrl key, in much smaller steps.
      const speed = event.ctrlKey ? ZOOM_PER_PIXEL * 8 : ZOOM_PER_PIXEL;
      const dy = event.ctrlKey ? undefined : -event.deltaY;
      notifyZoom({ factor: Math.exp(-event.deltaY * speed), at, dy });
    };
    // The browser scrolls this element to show a focused control, and the user could not scroll back. So this undoes
    // the scrolling, and `onScroll` moves the content instead.
    const undoScroll = () => {
      const { scrollLeft, scrollTop } = element;
      if (!scrollLeft && !scrollTop) return;
      element.scrollTo(0, 0);
      notifyScroll({ dx: -scrollLeft, dy: -scrollTop });
    };
    element.addEventListener('wheel', onWheel, { passive: false });
    element.addEventListener('scroll', undoScroll);
    return () => {
      element.removeEventListener('wheel', onWheel);
      element.removeEventListener('scroll', undoScroll);
    };
  }, [view]);
}
