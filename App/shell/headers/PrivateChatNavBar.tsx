import { StyleSheet, Text } from 'react-native';
import { useRead } from '../hooks';
import { StoreSelectors } from '../StoreSelectors';
import { BackButton } from './BarButton';
import { NavBar } from './NavBar';

type Props = { title?: string; userId?: string };

/** The dot tells whether the other one is in Bluetooth range. */
export function PrivateChatNavBar({ title, userId }: Props) {
  const lesson = useRead(StoreSelectors.getAppNavBarTitle);
  const users = useRead(StoreSelectors.getOfflineChatActiveGroupUsers);
  const isInRange = users.some(({ userEmail }) => userEmail === userId);
  return (
    <NavBar
      left={<BackButton />}
      title={
        <>
          <Text
            aria-label={isInRange ? 'In range' : 'Not in range'}
            style={[styles.dot, isInRange && styles.inRange]}
          >
            {'● '}
          </Text>
          {title || lesson}
        </>
      }
    />
  );
}

const styles = StyleSheet.create({
  dot: { fontSize: 12, color: '#888888' },
  inRange: { color: '#32CD32' },
});
