import { StyleSheet } from 'react-native';
import { Look } from '../../shell/theme';
import { Touch, type TouchProps } from '../Touch';

export const Card = ({ style, ...props }: TouchProps) => (
  <Touch {...props} style={[styles.card, style]} />
);

const styles = StyleSheet.create({
  card: {
    alignItems: 'stretch',
    justifyContent: 'flex-start',
    padding: Look.space.m,
    ...Look.card,
  },
});
