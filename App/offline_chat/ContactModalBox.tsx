import { Image, StyleSheet, Text, View } from 'react-native';
import { useRead } from '../shell/store/hooks';
import { StoreSelectors } from '../shell/store/StoreSelectors';
import { Images, Look } from '../shell/theme';
import { Dialog } from '../widgets/layers/Dialog';
import { Touch } from '../widgets/Touch';
import { textStyles } from '../widgets/textStyles';
import { ContactAvatar } from './ContactAvatar';

type ContactModalBoxProps = {
  isOpen: boolean;
  userId: string;
  username: string;
  onClose: () => void;
  initiateChat: (userId: string, username: string) => void;
};

export function ContactModalBox(props: ContactModalBoxProps) {
  const { isOpen, userId, username, onClose, initiateChat } = props;
  const peer = useRead(StoreSelectors.getOfflineChatPeer, userId);
  return (
    <Dialog isOpen={isOpen} onClose={onClose} aria-label={username}>
      <View style={styles.box}>
        <ContactAvatar size={70} username={username} colorCode={peer?.colorCode} />
        <Text style={[textStyles.title, styles.name]}>{username}</Text>
        <Touch
          aria-label={`Chat with ${username}`}
          onPress={() => initiateChat(userId, username)}
          style={styles.chat}
        >
          <Image source={Images.chatIcon} style={styles.icon} />
        </Touch>
      </View>
    </Dialog>
  );
}

const styles = StyleSheet.create({
  box: { alignItems: 'center', gap: Look.space.m },
  name: { textAlign: 'center', textTransform: 'uppercase' },
  chat: {
    alignSelf: 'stretch',
    borderRadius: Look.radius.control,
    backgroundColor: Look.tintBlue,
  },
  icon: { width: 24, height: 24 },
});
