import { type ComponentRef, useEffect, useRef, useState } from 'react';
import { View } from 'react-native';
import type { NearProps } from './Near';

/** Two windows of a phone, up and down: nobody scrolls so far between two pictures. */
const DISTANCE = '1600px 0px';

const watched = new WeakMap<Element, () => void>();
let watcher: IntersectionObserver | undefined;

/** One watcher for all: a long page has hundreds of places. */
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

/** Is drawn when it is about to be seen, and stays from then on. */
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
