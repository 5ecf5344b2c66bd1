import { format } from 'date-fns/format';
import { StyleSheet, Text, View } from 'react-native';
import { Colors, Look } from '../shell/theme';
import { Icon } from '../widgets/Icon';
import { Touch } from '../widgets/Touch';
import { textStyles } from '../widgets/textStyles';
import type { OfflineChatMessage } from './OfflineChatSlice';

const timeOf = ({ timestamp }: OfflineChatMessage) => format(Number(timestamp), 'h:mmaaa');

type SenderChatBubbleProps = { data: OfflineChatMessage; retryMessage: () => void };

export function SenderChatBubble({ data, retryMessage }: SenderChatBubbleProps) {
  const { message, delivered, error } = data;
  const bubble = (
    <View style={[styles.bubble, styles.own]}>
      <Text selectable={!error} style={[textStyles.text, styles.onBlue]}>
        {message}
      </Text>
      <View style={styles.foot}>
        <Text style={[textStyles.small, styles.onBlue]}>{timeOf(data)}</Text>
        {(delivered || error) && (
          <View accessible role="img" aria-label={error ? 'Failed' : 'Delivered'}>
            <Icon name={error ? 'circle-alert' : 'check'} size={15} color={Colors.white} />
          </View>
        )}
      </View>
    </View>
  );
  if (!error) return bubble;
  return (
    <Touch onPress={retryMessage} style={styles.failed}>
      {() => (
        <>
          {bubble}
          <Text style={styles.retry}>Message failed to send. Tap to retry.</Text>
        </>
      )}
    </Touch>
  );
}

type ReceivedChatBubbleProps = {
  data: OfflineChatMessage;
  /** The sender's name; undefined in private chats, because the name is already in the page's header. */
  username?: string;
  onPress?: (senderId: string) => void;
};

export const ReceivedChatBubble = ({ data, username, onPress }: ReceivedChatBubbleProps) => (
  <View style={[styles.bubble, styles.received]}>
    {!!username && (
      <View>
        <Text aria-hidden style={textStyles.strong}>
          {username}
        </Text>
        <Touch
          aria-label={username}
          onPress={() => onPress?.(data.senderId)}
          style={styles.nameTouch}
        >
          {() => null}
        </Touch>
      </View>
    )}
    <Text selectable style={textStyles.text}>
      {data.message}
    </Text>
    <View style={styles.foot}>
      <Text style={textStyles.small}>{timeOf(data)}</Text>
    </View>
  </View>
);

const BUBBLE_RADIUS = 15;
/** Radius of the corner that points at the sender. */
const SENDER_CORNER_RADIUS = 4;
const styles = StyleSheet.create({
  bubble: {
    maxWidth: '70%',
    paddingHorizontal: Look.space.m,
    paddingVertical: Look.space.s,
    borderRadius: BUBBLE_RADIUS,
  },
  own: {
    alignSelf: 'flex-end',
    minWidth: 75,
    borderBottomRightRadius: SENDER_CORNER_RADIUS,
    // The lightest blue on which white text is readable.
    backgroundColor: '#1E71DC',
  },
  received: {
    alignSelf: 'flex-start',
    minWidth: 100,
    borderBottomLeftRadius: SENDER_CORNER_RADIUS,
    backgroundColor: '#E9E9E9',
  },
  onBlue: { color: Colors.white },
  foot: {
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'flex-end',
    gap: Look.space.xs,
  },
  // The press area is larger than the name. It is positioned absolutely, so that it doesn't move the message's text.
  nameTouch: { position: 'absolute', top: -12, bottom: -12, left: -12, right: -12 },
  failed: { alignItems: 'stretch', gap: Look.space.xs },
  retry: {
    ...textStyles.small,
    alignSelf: 'flex-end',
    fontStyle: 'italic',
    color: Look.errorColor,
  },
});
