import { useState } from 'react';
import { type ImageSourcePropType, StyleSheet, useWindowDimensions } from 'react-native';
import { Look } from '../../shell/theme';
import { OfflineImage } from '../OfflineImage';

type HtmlOfflineImageProps = {
  source: { uri: string };
  'aria-label'?: string;
  /** As the text wants it. */
  width?: number;
  isOnline?: boolean;
  offlineSource: ImageSourcePropType;
  lightbox?: boolean;
};

/** Until it is known how large the picture is. */
const ROOM = { width: 250, height: 250 };

/** A picture within a text: as large as it is drawn, but never wider than the text or higher than the window. */
export function HtmlOfflineImage({ width: wanted, ...props }: HtmlOfflineImageProps) {
  const { height: window } = useWindowDimensions();
  const [{ width, height }, setSize] = useState(ROOM);
  const highest = Math.min(height, window);
  return (
    <OfflineImage
      {...props}
      resizeMode="contain"
      onSize={(across, down) => across && down && setSize({ width: across, height: down })}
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
