import { StyleSheet, View } from 'react-native';
import { useRead } from '../../shell/store/hooks';
import { StoreSelectors } from '../../shell/store/StoreSelectors';
import { Images } from '../../shell/theme';
import { BackButton } from '../../widgets/bars/BarButton';
import { NavBar } from '../../widgets/bars/NavBar';
import { UnreadCount } from './UnreadCount';

/**
 * Header of `MessagePageScreen`. Shows the number of unread messages, because this page has no tab bar with a badge for
 * them.
 */
export function MessageNavBar() {
  const unread = useRead(StoreSelectors.getUnreadMessageCountByUserId);
  return (
    <NavBar
      left={<BackButton />}
      picture={Images.forum_message}
      title={
        <>
          Message
          {unread > 0 && (
            <View style={styles.unread}>
              <UnreadCount count={unread} />
            </View>
          )}
        </>
      }
    />
  );
}

const styles = StyleSheet.create({ unread: { marginLeft: 6 } });
