import { type ReactNode, useState } from 'react';
import {
  Image,
  type ImageSourcePropType,
  ScrollView,
  StyleSheet,
  useWindowDimensions,
} from 'react-native';
import { Colors } from '../shell/theme';
import { DarkPage } from './DarkPage';
import { Layer } from './Layer';
import { Touch } from './Touch';
import { useZoom, ZoomBar } from './ZoomBar';

type LightboxProps = { source: ImageSourcePropType; label?: string; children: ReactNode };

/** A press on its children shows the picture over the whole window. */
export function Lightbox({ source, label = 'Picture', children }: LightboxProps) {
  const [isOpen, setOpen] = useState(false);
  const close = () => setOpen(false);
  return (
    <>
      <Touch aria-label={`Enlarge: ${label}`} onPress={() => setOpen(true)} style={styles.small}>
        {children}
      </Touch>
      <Layer isOpen={isOpen} place="full" onClose={close}>
        <Enlarged source={source} label={label} onClose={close} />
      </Layer>
    </>
  );
}

type EnlargedProps = { source: ImageSourcePropType; label: string; onClose: () => void };

function Enlarged({ source, label, onClose }: EnlargedProps) {
  const { width, height } = useWindowDimensions();
  const { zoom, ...zooming } = useZoom();
  return (
    <DarkPage name={label} color={Colors.overlay}>
      <ScrollView maximumZoomScale={4}>
        <ScrollView horizontal>
          <Image
            source={source}
            resizeMode="contain"
            style={{ width: width * zoom, height: height * zoom }}
            aria-label={label}
          />
        </ScrollView>
      </ScrollView>
      <ZoomBar {...zooming} onClose={onClose} />
    </DarkPage>
  );
}

const styles = StyleSheet.create({
  small: { alignItems: 'stretch' },
});
