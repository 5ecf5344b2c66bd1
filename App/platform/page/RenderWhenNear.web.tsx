import { type ComponentRef, useEffect, useRef, useState } from 'react';
import { View } from 'react-native';
import type { RenderWhenNearProps } from './RenderWhenNear';

/**
 * Elements are rendered when they are at most this far above or below the viewport: the height of two phone screens,
 * because nobody scrolls further within one frame.
 */
const RENDER_MARGIN = '1600px 0px';

const callbacks = new WeakMap<Element, () => void>();
let observer: IntersectionObserver | undefined;

/** All elements share one observer, because a long page has hundreds of them. */
function observe(element: Element, onNear: () => void) {
  observer ??= new IntersectionObserver(
    (entries) => {
      for (const { isIntersecting, target } of entries)
        if (isIntersecting) callbacks.get(target)?.();
    },
    { rootMargin: RENDER_MARGIN, scrollMargin: RENDER_MARGIN },
  );
  callbacks.set(element, onNear);
  observer.observe(element);
  return () => observer?.unobserve(element);
}

/** Renders the children when they are about to scroll into view. From then on they stay rendered. */
export function RenderWhenNear({ height, children }: RenderWhenNearProps) {
  const placeholder = useRef<ComponentRef<typeof View>>(null);
  const [isNear, setNear] = useState(false);
  useEffect(() => {
    if (!isNear && placeholder.current instanceof Element) {
      return observe(placeholder.current, () => setNear(true));
    }
    return undefined;
  }, [isNear]);
  return isNear ? children : <View ref={placeholder} style={{ height }} />;
}
