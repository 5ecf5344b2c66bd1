import { StyleSheet } from 'react-native';
import { Colors, Fonts } from '../shell/theme';

export const textStyles = StyleSheet.create({
  /** Name of the one thing that fills the page. */
  name: { fontSize: Fonts.size.h5, lineHeight: 25, fontWeight: '700', color: Colors.textPrimary },
  /** Heading of a section. */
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
  /** Names of people and captions within running text. */
  strong: {
    fontSize: Fonts.size.medium,
    lineHeight: 20,
    fontWeight: '600',
    color: Colors.textPrimary,
  },
  /** White words on a picture: where they begin, a bright sky is hardly darkened yet. */
  onPicture: {
    color: Colors.white,
    textShadowColor: 'rgba(16,32,64,0.8)',
    textShadowOffset: { width: 0, height: 0 },
    textShadowRadius: 6,
  },
  /** Dates, counts, addresses. */
  small: { fontSize: Fonts.size.small, lineHeight: 16, color: Colors.textSecondary },
});
