import { type ComponentRef, useRef, useState } from 'react';
import { useWindowDimensions, type View } from 'react-native';

export type Size = { width: number; height: number };

/** So long nobody has begun to read what has just been opened. */
const EARLY_MS = 500;

/** The pictures seen so far: they take their room at once. */
const sizes = new Map<string, Size>();

/**
 * How large a picture is, as soon as `onSize` was told; nothing when it is missing. Until then, and also after it when
 * what follows would move before a reader's eyes, its box `isFixed`.
 */
export function usePictureSize(address: string) {
  const window = useWindowDimensions();
  const box = useRef<ComponentRef<typeof View>>(null);
  const [openedAt] = useState(Date.now);
  const [size, setSize] = useState(sizes.get(address));
  const [isFixed, setFixed] = useState(!size);
  const onSize = (width: number, height: number) => {
    if (size) return;
    const found = width && height ? { width, height } : undefined;
    if (found) sizes.set(address, found);
    box.current?.measureInWindow((left, top, across, down) => {
      const isBeside = left >= window.width || left + across <= 0;
      const isSeen = !isBeside && top + down < window.height;
      setFixed(isSeen && Date.now() - openedAt > EARLY_MS);
      setSize(found);
    });
  };
  return { box, size, isFixed, onSize };
}
