import { Image, StyleSheet, View } from 'react-native';
import { Colors, Images, Look } from '../shell/theme';
import { Badge } from './Badge';
import { Icon } from './Icon';
import { OfflineImage } from './OfflineImage';
import { Spinner } from './Spinner';

type LeCardCoverProps = {
  coverImage?: string;
  availableOffline?: boolean;
  /** 1 during a download, otherwise 0. */
  downloading?: number;
  isGuestLogin?: boolean;
  notificationCount?: number;
  /** True while the user is selecting lessons in the list: shows a checkbox on the cover. */
  isSelecting?: boolean;
  isSelected?: boolean;
};

export const LeCardCover = ({
  coverImage,
  availableOffline = false,
  downloading = 0,
  isGuestLogin = false,
  notificationCount = 0,
  isSelecting = false,
  isSelected = false,
}: LeCardCoverProps) => (
  <View style={styles.cover}>
    <OfflineImage
      source={{ uri: coverImage }}
      offlineSource={Images.DefaultCover_LE}
      resizeMode="cover"
      style={styles.picture}
    />
    <Image source={Images.gradient} resizeMode="stretch" style={[styles.picture, styles.shade]} />
    {!isGuestLogin && downloading === 1 && (
      <View style={[styles.mark, styles.busy]}>
        <Spinner color={Colors.white} />
      </View>
    )}
    {!isGuestLogin && downloading !== 1 && availableOffline && (
      <View style={styles.mark}>
        <Icon name="cloud-download" size={17} color={Look.successColor} strokeWidth={2} />
      </View>
    )}
    {notificationCount > 0 && (
      <View style={styles.count}>
        <Badge count={notificationCount} />
      </View>
    )}
    {isSelecting && (
      <View style={[styles.tick, !isSelected && styles.empty]}>
        {isSelected && <Icon name="check" size={24} color={Colors.white} strokeWidth={2.5} />}
      </View>
    )}
  </View>
);

const COVER_SIZE = 100;
const MARK_SIZE = 26;

const styles = StyleSheet.create({
  cover: {
    // In a very narrow window, the cover is narrower, so that the name beside it can be read.
    width: '40%',
    maxWidth: COVER_SIZE,
    height: COVER_SIZE,
    borderRadius: Look.radius.card,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: Look.insetBackground,
  },
  picture: {
    position: 'absolute',
    top: 0,
    left: 0,
    width: '100%',
    height: COVER_SIZE,
    borderRadius: Look.radius.card,
  },
  shade: { opacity: 0.2 },
  mark: {
    position: 'absolute',
    top: 6,
    left: 6,
    width: MARK_SIZE,
    height: MARK_SIZE,
    borderRadius: MARK_SIZE / 2,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: Colors.white,
  },
  busy: { backgroundColor: 'rgba(16,24,40,0.6)' },
  count: {
    position: 'absolute',
    top: -6,
    right: -6,
    borderWidth: 2,
    borderColor: Colors.white,
    borderRadius: 12,
  },
  tick: {
    width: 40,
    height: 40,
    borderRadius: 20,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: Look.successColor,
  },
  empty: { borderWidth: 2, borderColor: Colors.white, backgroundColor: 'rgba(16,24,40,0.35)' },
});
