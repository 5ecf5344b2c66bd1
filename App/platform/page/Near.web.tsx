import { type ComponentRef, useEffect, useRef, useState } from 'react';
import { View } from 'react-native';
import type { NearProps } from './Near';

/** Two phone screens above and below the viewport: nobody scrolls further than that within one frame. */
const DISTANCE = '1600px 0px';

const watched = new WeakMap<Element, () => void>();
let watcher: IntersectionObserver | undefined;

/** All elements share one observer, because a long page has hundreds of them. */
function watch(place: Element, onNear: () => void) {
  watcher ??= new IntersectionObserver(
    (places) => {
      for (const { isIntersecting, target } of places) if (isIntersecting) watched.get(target)?.();
    },
    { rootMargin: DISTANCE, scrollMargin: DISTANCE },
  );
  watched.set(place, onNear);
  watcher.observe(place);
  return () => watcher?.unobserve(place);
}

/** Renders the children when they are about to scroll into view. From then on they stay rendered. */
export function Near({ height, children }: NearProps) {
  const place = useRef<ComponentRef<typeof View>>(null);
  const [isNear, setNear] = useState(false);
  useEffect(() => {
    if (!isNear && place.current instanceof Element) {
      return watch(place.current, () => setNear(true));
    }
    return undefined;
  }, [isNear]);
  return isNear ? children : <View ref={place} style={{ height }} />;
}
