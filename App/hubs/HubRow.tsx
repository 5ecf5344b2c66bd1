import type { ReactNode } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { Colors, Look } from '../shell/theme';
import { Touch } from '../widgets/Touch';
import { textStyles } from '../widgets/textStyles';

type HubRowProps = {
  title: string;
  text?: string;
  onPress?: () => void;
  disabled?: boolean;
  left?: ReactNode;
  /** The row's other control, beside what opens it. */
  children?: ReactNode;
};

export function HubRow({ title, text, onPress, disabled, left, children }: HubRowProps) {
  const content = (
    <>
      {left}
      <View style={styles.texts}>
        <Text numberOfLines={1} style={text === undefined ? textStyles.text : textStyles.strong}>
          {title}
        </Text>
        {!!text && (
          <Text numberOfLines={1} style={textStyles.small}>
            {text}
          </Text>
        )}
      </View>
    </>
  );
  return (
    <View style={styles.row}>
      {onPress ? (
        <Touch onPress={onPress} disabled={disabled} style={styles.main}>
          {content}
        </Touch>
      ) : (
        <View style={styles.main}>{content}</View>
      )}
      {children}
    </View>
  );
}

const styles = StyleSheet.create({
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    paddingRight: Look.space.s,
    borderBottomWidth: 1,
    borderBottomColor: Look.line,
    backgroundColor: Colors.white,
  },
  main: {
    flex: 1,
    minWidth: 0,
    minHeight: 56,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'flex-start',
    gap: Look.space.m,
    paddingHorizontal: Look.space.l,
    paddingVertical: Look.space.s,
    outlineOffset: -2,
  },
  texts: { flex: 1, minWidth: 0 },
});
