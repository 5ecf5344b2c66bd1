import type { ImageLoadEvent } from 'react-native';

/** How large a picture is that has just been loaded. */
export const pictureSize = ({ nativeEvent }: ImageLoadEvent) => nativeEvent.source;
