import type { ImageLoadEvent } from 'react-native';

/** How large a picture is that has just been loaded. The browser hands over its own event. */
export function pictureSize({ nativeEvent }: ImageLoadEvent) {
  const picture: unknown = 'target' in nativeEvent ? nativeEvent.target : null;
  return picture instanceof HTMLImageElement
    ? { width: picture.naturalWidth, height: picture.naturalHeight }
    : { width: 0, height: 0 };
}
