import {
  type StyleProp,
  StyleSheet,
  Text,
  useWindowDimensions,
  View,
  type ViewStyle,
} from 'react-native';
import { Images, Look } from '../../shell/theme';
import { Icon } from '../Icon';
import { OfflineImage } from '../OfflineImage';
import { Touch } from '../Touch';
import { textStyles } from '../textStyles';
import { usePictureSize } from './usePictureSize';

type HtmlOfflineImageProps = {
  source: { uri: string };
  'aria-label'?: string;
  /** As the text wants it. */
  width?: number;
  height?: number;
  /** Where the picture leads; otherwise a press enlarges it. */
  onPress?: () => void;
};

/** Narrower ones have no room for the words that stand in for them. */
const WORDS_WIDTH = 150;

/** A picture within a text: as large as it is drawn, but never wider than the text or higher than the window. */
export function HtmlOfflineImage({
  width: wanted,
  height: wantedHeight,
  onPress,
  ...props
}: HtmlOfflineImageProps) {
  const window = useWindowDimensions();
  const { box, size, ...measured } = usePictureSize(props.source.uri);
  const isTold = !!wanted && !!wantedHeight;
  const isFixed = measured.isFixed && !isTold;
  /** Of a box that has to do for a picture of any shape. */
  const room = Math.min(Math.max(250, window.width * 0.6), window.height / 2);

  const ratio = isTold ? wanted / wantedHeight : size && size.width / size.height;
  const width = wanted ?? size?.width;
  const highest = isFixed ? room : window.height;
  const maxWidth = ratio && width && Math.min(width, highest * ratio);
  // What is missing takes no more room than the words that say so.
  const look = maxWidth
    ? { aspectRatio: ratio, maxWidth }
    : { height: isFixed ? room : Look.touch };
  const hasWords = !!maxWidth && maxWidth > WORDS_WIDTH;
  const name = props['aria-label'];
  const picture = (
    <OfflineImage
      {...props}
      offlineSource={Images.offline_image}
      missing={<Missing text={name} style={hasWords && look} />}
      lightbox={!onPress}
      resizeMode="contain"
      onSize={isTold ? undefined : measured.onSize}
      style={[styles.picture, look]}
    />
  );
  return (
    <View ref={box} style={[styles.box, isFixed && { height: room }, hasWords && { maxWidth }]}>
      {onPress ? (
        <Touch role="link" aria-label={name ?? 'Picture'} onPress={onPress} style={styles.link}>
          {picture}
        </Touch>
      ) : (
        picture
      )}
    </View>
  );
}

type MissingProps = { text?: string; style: StyleProp<ViewStyle> };
const Missing = ({ text = 'This picture is missing.', style }: MissingProps) => (
  <View style={[styles.missing, style]}>
    <Icon name="image" size={20} color={Look.icon} />
    <Text style={styles.text}>{text}</Text>
  </View>
);

const styles = StyleSheet.create({
  box: { marginVertical: Look.space.s, justifyContent: 'center' },
  picture: { width: '100%', alignSelf: 'flex-start' },
  link: { alignItems: 'stretch' },
  missing: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: Look.space.s,
    flexGrow: 1,
    padding: Look.space.m,
    borderRadius: Look.radius.card,
    backgroundColor: Look.well,
  },
  text: { ...textStyles.text, flexShrink: 1 },
});
