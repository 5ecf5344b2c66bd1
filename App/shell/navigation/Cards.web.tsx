import { StyleSheet, View, type ViewStyle } from 'react-native';
import { CardPage } from './CardPage';
import type { RouteState } from './router';

type Props = { cards: RouteState[] };

// With `display: none` a covered list would lose its place.
const covered = { visibility: 'hidden' } as ViewStyle;

export const Cards = ({ cards }: Props) =>
  cards.map((card, i) => (
    <View key={card.key} style={[StyleSheet.absoluteFill, i < cards.length - 1 && covered]}>
      <CardPage card={card} />
    </View>
  ));
