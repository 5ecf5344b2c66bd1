import { Image, StyleSheet, Text, View } from 'react-native';
import { ActionCreators } from '../shell/store/ActionCreators';
import { useRead, useSend } from '../shell/store/hooks';
import { StoreSelectors } from '../shell/store/StoreSelectors';
import { Colors, Images, Look } from '../shell/theme';
import { BarButton, MenuButton } from '../widgets/bars/BarButton';
import { NavBar } from '../widgets/bars/NavBar';

const MAX_BADGE_COUNT = 9;

/** Header of the Bluetooth chat. The badge on its button is the number of users in range, but never more than 9. */
export function ChatroomNavBar({ title }: { title?: string }) {
  const send = useSend();
  const { length } = useRead(StoreSelectors.getOfflineChatActiveGroupUsers);
  return (
    <NavBar
      left={<MenuButton />}
      title={title}
      right={
        <BarButton
          label={`Active users: ${length}`}
          onPress={() => send(ActionCreators.navToGroupParticipants())}
        >
          <View>
            <Image source={Images.broadcastGroupIcon} style={styles.icon} />
            {length > 0 && (
              <Text style={styles.badge} maxFontSizeMultiplier={1}>
                {Math.min(length, MAX_BADGE_COUNT)}
              </Text>
            )}
          </View>
        </BarButton>
      }
    />
  );
}

const styles = StyleSheet.create({
  icon: { width: 24, height: 24 },
  badge: {
    position: 'absolute',
    top: -6,
    left: -6,
    width: 14,
    borderRadius: 7,
    overflow: 'hidden',
    backgroundColor: Look.successColor,
    color: Colors.white,
    fontSize: 11,
    lineHeight: 14,
    textAlign: 'center',
  },
});
