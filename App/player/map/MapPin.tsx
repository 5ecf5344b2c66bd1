import { Image, StyleSheet, Text, useWindowDimensions, View } from 'react-native';
import { Colors, Images, Look } from '../../shell/theme';
import { Touch } from '../../widgets/Touch';

type MapPinProps = {
  id: number;
  /** Position of the point on the map, in pixels from the top left corner of the view. */
  left: number;
  top: number;
  label: string;
  /** Label by which automated tests find the pin. */
  accessibilityLabel: string;
  /** Id of the map that the pin opens; 0 if the pin opens questions instead of a map. */
  sitemapId: number;
  /** Shows a bell, because an educator has asked the learner to answer a question of this point again. */
  showIndicator?: boolean;
  /** Number of the point's questions that are not answered yet. */
  answerCompletion: number;
  onPress: (id: number) => void;
};

/**
 * The sizes in this file are for a window that is `base` pixels wide. In other windows, they are scaled with the width,
 * up to a width of `max`.
 */
const WINDOW_WIDTH = { base: 375, max: 400 };
/**
 * Centre of the pin's head, measured from the top left corner of the pin's image. The head, not the tip, is placed on
 * the point's position, because authors position the points that way.
 */
const HEAD_CENTER = { pointPin: { x: 17.2, y: 15.9 }, linkedMapPin: { x: 15, y: 15 } };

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
  const scale = (size: number) => (size * Math.min(width, WINDOW_WIDTH.max)) / WINDOW_WIDTH.base;
  const opensMap = sitemapId !== 0;
  const head = opensMap ? HEAD_CENTER.linkedMapPin : HEAD_CENTER.pointPin;
  const imageSize = scale(opensMap ? 32 : 40);
  const touchSize = Math.max(scale(40), Look.minTouchSize);
  const labelParts = [
    `${opensMap ? 'Map' : 'Stop'} ${label}`,
    answerCompletion > 0 && `${answerCompletion} to answer`,
    showIndicator && 'try again',
  ];
  return (
    <View
      accessibilityLabel={accessibilityLabel}
      style={[
        styles.pin,
        {
          width: touchSize,
          height: touchSize,
          left: left - scale(head.x),
          top: top - scale(head.y),
        },
      ]}
    >
      <Touch
        aria-label={labelParts.filter(Boolean).join(', ')}
        onPress={() => onPress(id)}
        style={styles.touch}
      >
        {({ isPressed }) => (
          <View style={[isPressed && styles.pressed, { width: touchSize, height: touchSize }]}>
            <Image
              source={opensMap ? Images.sitemapPin : Images.mapPin}
              style={[styles.head, { width: imageSize, height: imageSize }]}
            />
            <Text
              maxFontSizeMultiplier={1.3}
              numberOfLines={1}
              style={[
                styles.label,
                opensMap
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
            styles.badge,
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
            styles.badge,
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
  /**
   * Like `Look.smallShadow`, but without `elevation`: Android would draw that shadow as a square, not in the pin's
   * shape.
   */
  head: {
    shadowColor: Look.smallShadow.shadowColor,
    shadowOpacity: 0.35,
    shadowRadius: 3,
    shadowOffset: { width: 0, height: 2 },
  },
  label: { position: 'absolute', color: Colors.white, fontWeight: '600', textAlign: 'center' },
  /** Lets presses through to the pin. */
  badge: { position: 'absolute', pointerEvents: 'none' },
  bell: { top: 0, alignItems: 'center', justifyContent: 'center', backgroundColor: Colors.white },
  count: { paddingHorizontal: 3, backgroundColor: Colors.textPrimary },
  number: { color: Colors.white, fontWeight: '600', textAlign: 'center' },
});
