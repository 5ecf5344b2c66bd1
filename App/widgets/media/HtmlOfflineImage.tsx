import { useState } from 'react';
import { StyleSheet, Text, useWindowDimensions, View } from 'react-native';
import { Images, Look } from '../../shell/theme';
import { Icon } from '../Icon';
import { OfflineImage } from '../OfflineImage';
import { Touch } from '../Touch';
import { textStyles } from '../textStyles';

type HtmlOfflineImageProps = {
  source: { uri: string };
  'aria-label'?: string;
  /** As the text wants it. */
  width?: number;
  height?: number;
  isOnline?: boolean;
  /** Where the picture leads; otherwise a press enlarges it. */
  onPress?: () => void;
};

/** Until it is known how large the picture is. */
const ROOM = { width: 250, height: 250 };

/** The pictures seen so far: they take their room at once, so that no text moves when they arrive. */
const sizes = new Map<string, typeof ROOM>();

/** A picture within a text: as large as it is drawn, but never wider than the text or higher than the window. */
export function HtmlOfflineImage({
  width: wanted,
  height: wantedHeight,
  onPress,
  ...props
}: HtmlOfflineImageProps) {
  const { height: window } = useWindowDimensions();
  const address = props.source.uri;
  const told = wanted && wantedHeight ? { width: wanted, height: wantedHeight } : ROOM;
  const [{ width, height }, setSize] = useState(sizes.get(address) ?? told);
  const highest = Math.min(height, window);
  const maxWidth = wanted ?? (width * highest) / height;
  const name = props['aria-label'];
  const picture = (
    <OfflineImage
      {...props}
      offlineSource={Images.offline_image}
      missing={<Missing text={name} />}
      lightbox={!onPress}
      resizeMode="contain"
      onSize={(across, down) => {
        if (!across || !down) return;
        const size = { width: across, height: down };
        sizes.set(address, size);
        setSize(size);
      }}
      style={[styles.picture, { aspectRatio: width / height, maxWidth, maxHeight: highest }]}
    />
  );
  if (!onPress) return picture;
  return (
    <Touch role="link" aria-label={name ?? 'Picture'} onPress={onPress} style={styles.link}>
      {picture}
    </Touch>
  );
}

const Missing = ({ text = 'This picture is missing.' }: { text?: string }) => (
  <View style={styles.missing}>
    <Icon name="image" size={20} color={Look.icon} />
    <Text style={styles.text}>{text}</Text>
  </View>
);

const styles = StyleSheet.create({
  picture: { width: '100%', marginVertical: Look.space.s, alignSelf: 'flex-start' },
  link: { alignItems: 'stretch' },
  missing: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: Look.space.s,
    marginVertical: Look.space.s,
    padding: Look.space.m,
    borderRadius: Look.radius.card,
    backgroundColor: Look.well,
  },
  text: { ...textStyles.text, flexShrink: 1 },
});
