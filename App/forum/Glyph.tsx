import { Image, type ImageSourcePropType } from 'react-native';
import { Colors } from '../shell/theme';

type GlyphProps = {
  picture: ImageSourcePropType;
  /** What it tells, if no word beside it does. */
  name?: string;
  size?: number;
  color?: string;
};

/** A small picture of the forum's own set, in one colour. */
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
