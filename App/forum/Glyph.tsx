import { Image, type ImageSourcePropType } from 'react-native';
import { Colors } from '../shell/theme';

type GlyphProps = {
  picture: ImageSourcePropType;
  /** Name for screen readers. Not needed if a text next to the icon says the same. */
  name?: string;
  size?: number;
  color?: string;
};

export const Glyph = ({ picture, name, size = 16, color = Colors.textSecondary }: GlyphProps) => (
  <Image
    source={picture}
    tintColor={color}
    style={{ width: size, height: size }}
    role={name ? 'img' : undefined}
    aria-label={name}
    aria-hidden={!name}
  />
);
