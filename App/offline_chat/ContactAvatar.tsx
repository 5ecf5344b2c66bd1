import { StyleSheet, Text, View } from 'react-native';
import { Colors } from '../shell/theme';

type ContactAvatarProps = { size: number; username: string; colorCode?: string };

/** Shows the first letter of the user's name, because photos are not sent over Bluetooth. */
export const ContactAvatar = ({ size, username, colorCode }: ContactAvatarProps) => (
  <View
    aria-hidden
    style={[
      styles.disc,
      {
        width: size,
        height: size,
        borderRadius: size / 2,
        backgroundColor: colorCode || 'powderblue',
      },
    ]}
  >
    <Text allowFontScaling={false} style={[styles.letter, { fontSize: size * 0.42 }]}>
      {Array.from(username)[0]?.toUpperCase()}
    </Text>
  </View>
);

const styles = StyleSheet.create({
  disc: {
    alignItems: 'center',
    justifyContent: 'center',
    borderWidth: 1,
    borderColor: Colors.border,
  },
  letter: { fontWeight: '600', color: Colors.textPrimary },
});
