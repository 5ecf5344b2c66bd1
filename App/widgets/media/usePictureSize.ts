import { type ComponentRef, useRef, useState } from 'react';
import { useWindowDimensions, type View } from 'react-native';

export type Size = { width: number; height: number };

/**
 * Time after the opening of a page in which its pictures may still change their height. The user hasn't started reading
 * yet, so it doesn't matter that the text below moves.
 */
const LAYOUT_SHIFT_ALLOWED_MS = 500;

/**
 * Sizes of all pictures that were loaded so far, by URL. When such a picture is shown again, its space is reserved at
 * once.
 */
const knownSizes = new Map<string, Size>();

/**
 * Returns the size of a picture. `size` is undefined until the picture calls `onSize`, and if the picture is missing.
 * While `hasFixedHeight` is true, the box around the picture must keep its height: the picture is still loading, or the
 * user may be reading the text below, which would move.
 */
export function usePictureSize(url: string) {
  const window = useWindowDimensions();
  const boxRef = useRef<ComponentRef<typeof View>>(null);
  const [openedAt] = useState(Date.now);
  const [size, setSize] = useState(knownSizes.get(url));
  const [hasFixedHeight, setFixedHeight] = useState(!size);
  const onSize = (width: number, height: number) => {
    if (size) return;
    const found = width && height ? { width, height } : undefined;
    if (found) knownSizes.set(url, found);
    boxRef.current?.measureInWindow((left, top, boxWidth, boxHeight) => {
      const isOffscreen = left >= window.width || left + boxWidth <= 0;
      const isTextBelowVisible = !isOffscreen && top + boxHeight < window.height;
      setFixedHeight(isTextBelowVisible && Date.now() - openedAt > LAYOUT_SHIFT_ALLOWED_MS);
      setSize(found);
    });
  };
  return { boxRef, size, hasFixedHeight, onSize };
}
