import { type ReactNode, useEffect, useState } from 'react';
import { Image, ScrollView, StyleSheet, useWindowDimensions } from 'react-native';
import { Colors } from '../../shell/theme';
import { Touch } from '../Touch';
import { DarkPage } from './DarkPage';
import { Layer } from './Layer';
import { useZoom, ZoomBar } from './ZoomBar';

type LightboxProps = { source: { uri: string }; label?: string; children: ReactNode };

/** Opens the picture in full screen when the children are pressed. */
export function Lightbox({ source, label = 'Picture', children }: LightboxProps) {
  const [isOpen, setOpen] = useState(false);
  const close = () => setOpen(false);
  return (
    <>
      <Touch
        aria-label={`Enlarge: ${label}`}
        onPress={() => setOpen(true)}
        style={styles.thumbnail}
      >
        {children}
      </Touch>
      <Layer isOpen={isOpen} placement="full" onClose={close}>
        <EnlargedPicture source={source} label={label} onClose={close} />
      </Layer>
    </>
  );
}

type EnlargedPictureProps = { source: { uri: string }; label: string; onClose: () => void };

function EnlargedPicture({ source, label, onClose }: EnlargedPictureProps) {
  const window = useWindowDimensions();
  const { zoom, ...zoomControls } = useZoom();
  const [size, setSize] = useState({ width: window.width, height: window.height });
  useEffect(() => {
    Image.getSize(
      source.uri,
      (width, height) => setSize({ width, height }),
      () => {},
    );
  }, [source.uri]);
  const scale = Math.min(window.width / size.width, window.height / size.height) * zoom;
  return (
    <DarkPage name={label} color={Colors.overlay}>
      <ScrollView tabIndex={0} maximumZoomScale={4} contentContainerStyle={styles.column}>
        <ScrollView tabIndex={0} horizontal contentContainerStyle={styles.middle}>
          <Image
            source={source}
            resizeMode="contain"
            style={{ width: size.width * scale, height: size.height * scale }}
            aria-label={label}
          />
        </ScrollView>
      </ScrollView>
      <ZoomBar {...zoomControls} onClose={onClose} />
    </DarkPage>
  );
}

const styles = StyleSheet.create({
  thumbnail: { alignItems: 'stretch' },
  // Centres a small picture; a large one scrolls.
  column: { flexGrow: 1, justifyContent: 'center' },
  middle: { flexGrow: 1, justifyContent: 'center', alignItems: 'center' },
});
