import { StyleSheet, Text, TextInput, View } from 'react-native';
import { autoHeightField } from '../platform/page/pageStyles';
import { Colors, Fonts, Look } from '../shell/theme';
import { Icon } from '../widgets/Icon';
import { Touch } from '../widgets/Touch';
import { textStyles } from '../widgets/textStyles';

const MAX_MESSAGE_LENGTH = 1500;
const OUT_OF_RANGE = 'This user is currently offline';

type ChatInputBarProps = {
  value: string;
  onChangeText: (text: string) => void;
  sendMessage: () => void;
  shouldDisable: boolean;
};

export const ChatInputBar = ({
  value,
  onChangeText,
  sendMessage,
  shouldDisable,
}: ChatInputBarProps) => (
  <View style={[styles.bar, shouldDisable && styles.disabledBar]}>
    {shouldDisable && !!value && <Text style={styles.note}>{OUT_OF_RANGE}</Text>}
    <View style={styles.row}>
      <TextInput
        aria-label={shouldDisable ? OUT_OF_RANGE : 'Type your message here'}
        placeholder={shouldDisable ? OUT_OF_RANGE : 'Type your message here'}
        placeholderTextColor={shouldDisable ? Colors.textPrimary : Colors.textSecondary}
        editable={!shouldDisable}
        multiline
        rows={1}
        maxLength={MAX_MESSAGE_LENGTH}
        value={value}
        onChangeText={onChangeText}
        style={[styles.field, autoHeightField]}
      />
      {!shouldDisable && (
        <Touch aria-label="Send" onPress={sendMessage}>
          {({ isPressed, isHovered }) => (
            <View style={[styles.send, (isPressed || isHovered) && styles.pressed]}>
              <Icon name="send" size={18} color={Colors.white} />
            </View>
          )}
        </Touch>
      )}
    </View>
  </View>
);

const styles = StyleSheet.create({
  bar: { borderTopWidth: 1, borderTopColor: Colors.steel, backgroundColor: Colors.white },
  disabledBar: { backgroundColor: '#adbace' },
  note: {
    ...textStyles.small,
    ...Look.column.read,
    paddingHorizontal: Look.space.l,
    paddingTop: Look.space.s,
    color: Colors.textPrimary,
  },
  row: {
    ...Look.column.read,
    flexDirection: 'row',
    alignItems: 'flex-end',
    paddingHorizontal: Look.space.s,
  },
  field: {
    flex: 1,
    minHeight: Look.minTouchSize,
    maxHeight: 140,
    paddingHorizontal: Look.space.s,
    paddingVertical: Look.space.m,
    fontSize: Fonts.size.input,
    lineHeight: 20,
    color: Colors.textPrimary,
    textAlignVertical: 'center',
    outlineOffset: -4,
  },
  send: {
    width: 35,
    height: 35,
    borderRadius: 18,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: Colors.blue,
  },
  pressed: { backgroundColor: Colors.blueOn },
});
