import { type ReactNode, useState } from 'react';
import { Image, type ImageSourcePropType, ScrollView, StyleSheet, View } from 'react-native';
import { Colors, Look } from '../shell/theme';
import { Icon } from './Icon';
import { Layer } from './Layer';
import { Touch } from './Touch';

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
        <View style={styles.page} role="dialog" aria-modal aria-label={label}>
          <ScrollView maximumZoomScale={4} centerContent contentContainerStyle={styles.content}>
            <Image source={source} resizeMode="contain" style={styles.picture} aria-label={label} />
          </ScrollView>
          <Touch aria-label="Close" onPress={close} style={styles.close}>
            <Icon name="x" size={24} color={Colors.white} />
          </Touch>
        </View>
      </Layer>
    </>
  );
}

const styles = StyleSheet.create({
  small: { alignItems: 'stretch' },
  page: { flex: 1, width: '100%', backgroundColor: Colors.overlay },
  content: { flexGrow: 1 },
  picture: { flex: 1, width: '100%' },
  close: { position: 'absolute', top: Look.space.xl, right: Look.space.s, borderRadius: 22 },
});
