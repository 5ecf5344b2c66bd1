import { StyleSheet } from 'react-native';
import { ScreenStack, ScreenStackItem } from 'react-native-screens';
import { useStatusBarStyle } from '../../platform/page/statusBar';
import type { RouteState } from '../navigation/router';
import { CardPage } from './CardPage';

type Props = { cards: RouteState[] };

/** Shows the open pages in the native navigation stack of iOS or Android, with its animations. */
export function Cards({ cards }: Props) {
  const statusBarStyle = useStatusBarStyle();
  return (
    <ScreenStack style={styles.stack}>
      {cards.map((card) => (
        <ScreenStackItem
          key={card.key}
          screenId={card.key}
          activityState={2}
          gestureEnabled={false}
          headerConfig={{ hidden: true }}
          statusBarStyle={statusBarStyle}
          style={StyleSheet.absoluteFill}
        >
          <CardPage card={card} />
        </ScreenStackItem>
      ))}
    </ScreenStack>
  );
}

const styles = StyleSheet.create({ stack: { flex: 1 } });
