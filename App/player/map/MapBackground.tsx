import { Image, type ImageSourcePropType } from 'react-native';
import type { Size } from './mapGeometry';

export type MapBackgroundProps = { source: ImageSourcePropType; size: Size };

/** The map as a blurred background, visible where the map itself doesn't fill the page. */
export const MapBackground = ({ source }: MapBackgroundProps) => (
  <Image
    source={source}
    blurRadius={40}
    // Scales the image down first, so that there are fewer pixels to blur.
    resizeMethod="resize"
    style={{ position: 'absolute', width: '100%', height: '100%', opacity: 0.45 }}
    aria-hidden
  />
);
