import { StyleSheet } from 'react-native';
import { Colors, Look } from '../../shell/theme';
import { FloatingButton } from '../FloatingButton';

/** Scrolls to the newest messages. Shown when the user has scrolled up in a conversation. */
export const ScrollToNewestButton = ({ onPress }: { onPress: () => void }) => (
  <FloatingButton
    label="Newest messages"
    icon="arrow-down"
    size={40}
    color={Colors.white}
    iconColor={Colors.darkBlue}
    onPress={onPress}
    style={styles.position}
  />
);

const styles = StyleSheet.create({ position: { right: Look.space.m, bottom: Look.space.s } });
