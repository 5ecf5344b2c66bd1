import { Image, type ImageSourcePropType, StyleSheet, Text } from 'react-native';
import { Colors, Images, Look } from '../../shell/theme';
import type { PickedFile } from '../attachments/sources';
import { useFilePicker } from '../attachments/useFilePicker';
import { Icon } from '../Icon';
import { OfflineImage } from '../OfflineImage';
import { Touch } from '../Touch';
import { textStyles } from '../textStyles';

const CHANGE_TEXT = 'Tap to update cover image';

type CoverFieldProps = {
  /** URL of the current or newly picked cover; undefined if there is none. */
  url: string | undefined;
  /** Placeholder, shown if the cover cannot be loaded. */
  fallback: ImageSourcePropType;
  disabled: boolean;
  onPick: (photo: PickedFile) => void;
};

export function CoverField({ url, fallback, disabled, onPick }: CoverFieldProps) {
  const { add } = useFilePicker(onPick);
  return (
    <Touch
      aria-label={url ? CHANGE_TEXT : 'Add a cover image'}
      disabled={disabled}
      onPress={() => void add('image')}
      style={styles.box}
    >
      {url ? (
        <>
          <OfflineImage
            source={{ uri: url }}
            offlineSource={fallback}
            resizeMode="cover"
            style={styles.picture}
          />
          <Image source={Images.gradient} resizeMode="stretch" style={styles.picture} />
          <Text style={styles.hint}>{CHANGE_TEXT}</Text>
        </>
      ) : (
        <Icon name="camera" size={45} color={Look.iconColor} strokeWidth={1.25} />
      )}
    </Touch>
  );
}

const styles = StyleSheet.create({
  box: {
    height: 200,
    marginBottom: Look.space.l,
    borderRadius: Look.radius.card,
    backgroundColor: Look.insetBackground,
    overflow: 'hidden',
  },
  picture: { position: 'absolute', inset: 0, width: '100%', height: '100%' },
  hint: { ...textStyles.strong, position: 'absolute', bottom: Look.space.l, color: Colors.white },
});
