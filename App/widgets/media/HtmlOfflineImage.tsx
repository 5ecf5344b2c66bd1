import { useState } from 'react';
import { type ImageSourcePropType, StyleSheet, useWindowDimensions } from 'react-native';
import { Look } from '../../shell/theme';
import { OfflineImage } from '../OfflineImage';

type HtmlOfflineImageProps = {
  source: { uri: string };
  'aria-label'?: string;
  /** As the text wants it. */
  width?: number;
  height?: number;
  isOnline?: boolean;
  offlineSource: ImageSourcePropType;
  lightbox?: boolean;
};

/** Until it is known how large the picture is. */
const ROOM = { width: 250, height: 250 };

/** The pictures seen so far: they take their room at once, so that no text moves when they arrive. */
const sizes = new Map<string, typeof ROOM>();

/** A picture within a text: as large as it is drawn, but never wider than the text or higher than the window. */
export function HtmlOfflineImage({
  width: wanted,
  height: wantedHeight,
  ...props
}: HtmlOfflineImageProps) {
  const { height: window } = useWindowDimensions();
  const address = props.source.uri;
  const told = wanted && wantedHeight ? { width: wanted, height: wantedHeight } : ROOM;
  const [{ width, height }, setSize] = useState(sizes.get(address) ?? told);
  const highest = Math.min(height, window);
  return (
    <OfflineImage
      {...props}
      resizeMode="contain"
      onSize={(across, down) => {
        if (!across || !down) return;
        const size = { width: across, height: down };
        sizes.set(address, size);
        setSize(size);
      }}
      style={[
        styles.picture,
        {
          aspectRatio: width / height,
          maxWidth: wanted ?? (width * highest) / height,
          maxHeight: highest,
        },
      ]}
    />
  );
}

const styles = StyleSheet.create({
  picture: { width: '100%', marginVertical: Look.space.s, alignSelf: 'flex-start' },
});
