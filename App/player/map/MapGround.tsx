import { Image, type ImageSourcePropType } from 'react-native';
import type { Size } from './mapGeometry';

export type MapGroundProps = { source: ImageSourcePropType; size: Size };

/** A lesson's map, blurred, where the map itself leaves room. */
export const MapGround = ({ source }: MapGroundProps) => (
  <Image
    source={source}
    blurRadius={40}
    // Fewer points to blur.
    resizeMethod="resize"
    style={{ position: 'absolute', width: '100%', height: '100%', opacity: 0.45 }}
    aria-hidden
  />
);
