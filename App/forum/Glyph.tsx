import { Image, type ImageSourcePropType } from 'react-native';
import { Colors } from '../shell/theme';

type GlyphProps = { picture: ImageSourcePropType; size?: number; color?: string };

/** A small picture of the forum's own set, in one colour. */
export const Glyph = ({ picture, size = 16, color = Colors.textSecondary }: GlyphProps) => (
  <Image source={picture} tintColor={color} style={{ width: size, height: size }} aria-hidden />
);
