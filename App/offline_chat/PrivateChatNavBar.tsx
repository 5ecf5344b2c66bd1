import { StyleSheet, View } from 'react-native';
import { useRead } from '../shell/store/hooks';
import { StoreSelectors } from '../shell/store/StoreSelectors';
import { BackButton } from '../widgets/bars/BarButton';
import { NavBar } from '../widgets/bars/NavBar';

type Props = { title?: string; userId?: string };

/** Header of a private chat. Its dot is green while the other user is in Bluetooth range. */
export function PrivateChatNavBar({ title, userId }: Props) {
  const lessonTitle = useRead(StoreSelectors.getAppNavBarTitle);
  const users = useRead(StoreSelectors.getOfflineChatActiveGroupUsers);
  const isInRange = users.some(({ userEmail }) => userEmail === userId);
  return (
    <NavBar
      left={<BackButton />}
      title={
        <>
          <View
            role="img"
            aria-label={isInRange ? 'In range' : 'Not in range'}
            style={[styles.dot, isInRange && styles.inRange]}
          />
          {title || lessonTitle}
        </>
      }
    />
  );
}

const styles = StyleSheet.create({
  dot: { width: 8, height: 8, borderRadius: 4, marginRight: 6, backgroundColor: '#888888' },
  inRange: { backgroundColor: '#32CD32' },
});
