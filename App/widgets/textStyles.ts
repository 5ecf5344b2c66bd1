import { StyleSheet } from 'react-native';
import { Colors, Fonts } from '../shell/theme';

export const textStyles = StyleSheet.create({
  /** Main heading of a page about a single item, e.g. the name of a plan. */
  name: { fontSize: Fonts.size.h5, lineHeight: 25, fontWeight: '700', color: Colors.textPrimary },
  heading: {
    fontSize: Fonts.size.h6,
    lineHeight: 24,
    fontWeight: '700',
    color: Colors.textPrimary,
  },
  /** Title of a card, a row or a dialog. */
  title: {
    fontSize: Fonts.size.regular,
    lineHeight: 22,
    fontWeight: '600',
    color: Colors.textPrimary,
  },
  text: { fontSize: Fonts.size.medium, lineHeight: 20, color: Colors.textPrimary },
  /** For people's names, and for short labels within normal text. */
  strong: {
    fontSize: Fonts.size.medium,
    lineHeight: 20,
    fontWeight: '600',
    color: Colors.textPrimary,
  },
  /** For white text on a photo. The shadow keeps the text readable where the photo is bright. */
  onPicture: {
    color: Colors.white,
    textShadowColor: 'rgba(16,32,64,0.8)',
    textShadowOffset: { width: 0, height: 0 },
    textShadowRadius: 6,
  },
  /** For dates, numbers and other details. */
  small: { fontSize: Fonts.size.small, lineHeight: 16, color: Colors.textSecondary },
});
