import { useEffectEvent, useLayoutEffect } from 'react';

/**
 * What a page does as it opens and as it closes. It loads before it is seen, or an empty page would flash up first; and
 * it cleans up before the next page loads, or that one's things would go too.
 */
export function useOpenPage(open: () => void, close: () => void = () => {}) {
  const opened = useEffectEvent(open);
  const closed = useEffectEvent(close);
  useLayoutEffect(() => {
    opened();
    return () => closed();
  }, []);
}
