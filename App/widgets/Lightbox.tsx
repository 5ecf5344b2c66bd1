import { type ReactNode, useState } from 'react';
import {
  Image,
  type ImageSourcePropType,
  ScrollView,
  StyleSheet,
  useWindowDimensions,
  View,
} from 'react-native';
import { Colors, Look } from '../shell/theme';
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
    <View style={styles.page} role="dialog" aria-modal aria-label={label}>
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
    </View>
  );
}

const styles = StyleSheet.create({
  small: { alignItems: 'stretch' },
  page: { flex: 1, width: '100%', backgroundColor: Colors.overlay, paddingTop: Look.space.s },
});
