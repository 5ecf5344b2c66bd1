import { Image, StyleSheet, Text, useWindowDimensions, View } from 'react-native';
import { Colors, Images, Look } from '../../shell/theme';
import { Touch } from '../../widgets/Touch';

type MapPinProps = {
  id: number;
  /** Where on the page the point lies. */
  left: number;
  top: number;
  label: string;
  /** By which automation finds it. */
  accessibilityLabel: string;
  /** The map that the pin opens; 0 for a point with phases of its own. */
  sitemapId: number;
  /** An educator asks for another try there. */
  showIndicator?: boolean;
  /** Questions that are still to be answered. */
  answerCompletion: number;
  onPress: (id: number) => void;
};

/** On a wider screen the pins grow, as far as a large phone's. */
const WIDTH = { base: 375, most: 400 };
/** The middle of a pin's head, which lies on its place: authors put them there. */
const HEAD = { point: { x: 17.2, y: 15.9 }, map: { x: 15, y: 15 } };

export function MapPin({
  id,
  left,
  top,
  label,
  accessibilityLabel,
  sitemapId,
  showIndicator = false,
  answerCompletion,
  onPress,
}: MapPinProps) {
  const { width } = useWindowDimensions();
  const scale = (points: number) => (points * Math.min(width, WIDTH.most)) / WIDTH.base;
  const isMap = sitemapId !== 0;
  const head = isMap ? HEAD.map : HEAD.point;
  const side = scale(isMap ? 32 : 40);
  const box = Math.max(scale(40), Look.touch);
  const spoken = [
    `${isMap ? 'Map' : 'Stop'} ${label}`,
    answerCompletion > 0 && `${answerCompletion} to answer`,
    showIndicator && 'try again',
  ];
  return (
    <View
      accessibilityLabel={accessibilityLabel}
      style={[
        styles.pin,
        { width: box, height: box, left: left - scale(head.x), top: top - scale(head.y) },
      ]}
    >
      <Touch
        aria-label={spoken.filter(Boolean).join(', ')}
        onPress={() => onPress(id)}
        style={styles.touch}
      >
        {({ isPressed }) => (
          <View style={[isPressed && styles.pressed, { width: box, height: box }]}>
            <Image
              source={isMap ? Images.sitemapPin : Images.mapPin}
              style={[styles.head, { width: side, height: side }]}
            />
            <Text
              maxFontSizeMultiplier={1.3}
              numberOfLines={1}
              style={[
                styles.label,
                isMap
                  ? { left: scale(14), width: scale(16), top: scale(8) }
                  : { left: scale(4), width: scale(25), top: scale(7) },
                { fontSize: scale(label.length > 1 ? 11 : 14), lineHeight: scale(17) },
              ]}
            >
              {label}
            </Text>
          </View>
        )}
      </Touch>
      {showIndicator && (
        <View
          aria-hidden
          style={[
            styles.mark,
            styles.bell,
            { left: scale(24), width: scale(20), height: scale(20), borderRadius: scale(10) },
          ]}
        >
          <Image
            source={Images.notificationBell}
            style={{ width: scale(14), height: scale(13) }}
            resizeMode="contain"
          />
        </View>
      )}
      {answerCompletion > 0 && (
        <View
          aria-hidden
          style={[
            styles.mark,
            styles.count,
            { left: scale(20), top: scale(22), minWidth: scale(17), borderRadius: scale(9) },
          ]}
        >
          <Text
            maxFontSizeMultiplier={1.3}
            style={[
              styles.number,
              { fontSize: scale(answerCompletion > 99 ? 9 : 10.5), lineHeight: scale(17) },
            ]}
          >
            {answerCompletion}
          </Text>
        </View>
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  pin: { position: 'absolute' },
  touch: { alignItems: 'flex-start', justifyContent: 'flex-start' },
  pressed: { opacity: 0.6 },
  /** Of its shape, not of a square. */
  head: {
    shadowColor: Look.raise.shadowColor,
    shadowOpacity: 0.35,
    shadowRadius: 3,
    shadowOffset: { width: 0, height: 2 },
  },
  label: { position: 'absolute', color: Colors.white, fontWeight: '600', textAlign: 'center' },
  /** A press on it goes to the pin. */
  mark: { position: 'absolute', pointerEvents: 'none' },
  bell: { top: 0, alignItems: 'center', justifyContent: 'center', backgroundColor: Colors.white },
  count: { paddingHorizontal: 3, backgroundColor: Colors.textPrimary },
  number: { color: Colors.white, fontWeight: '600', textAlign: 'center' },
});
