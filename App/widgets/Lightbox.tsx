import { type ReactNode, useState } from 'react';
import { Image, type ImageSourcePropType, ScrollView, StyleSheet } from 'react-native';
import { Colors } from '../shell/theme';
import { DarkPage } from './DarkPage';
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
        <DarkPage name={label} color={Colors.overlay} onClose={close}>
          <ScrollView maximumZoomScale={4} centerContent contentContainerStyle={styles.content}>
            <Image source={source} resizeMode="contain" style={styles.picture} aria-label={label} />
          </ScrollView>
        </DarkPage>
      </Layer>
    </>
  );
}

const styles = StyleSheet.create({
  small: { alignItems: 'stretch' },
  content: { flexGrow: 1 },
  picture: { flex: 1, width: '100%' },
});
