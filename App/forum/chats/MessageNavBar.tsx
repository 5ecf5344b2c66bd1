import { StyleSheet, Text, View } from 'react-native';
import { useRead } from '../../shell/store/hooks';
import { StoreSelectors } from '../../shell/store/StoreSelectors';
import { Colors, Images, Look } from '../../shell/theme';
import { BackButton } from '../../widgets/BarButton';
import { NavBar } from '../../widgets/NavBar';

/** Above the chats when they are a page of their own: no tab tells there how many messages are new. */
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
            <View style={styles.badge}>
              <Text style={styles.count} aria-label={`${unread} new`}>
                {unread}
              </Text>
            </View>
          )}
        </>
      }
    />
  );
}

const styles = StyleSheet.create({
  badge: {
    minWidth: 20,
    marginLeft: 6,
    paddingHorizontal: 6,
    borderRadius: Look.radius.round,
    backgroundColor: Colors.white,
    ...Look.raise,
  },
  count: {
    color: Colors.skyBlue,
    fontSize: 11,
    fontWeight: '700',
    lineHeight: 18,
    textAlign: 'center',
  },
});
