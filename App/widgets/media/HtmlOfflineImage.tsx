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
  /** Size given in the HTML, in pixels. */
  width?: number;
  height?: number;
  /** Opens the link around the picture. Without `onPress`, a press shows the picture in full screen. */
  onPress?: () => void;
};

/**
 * A missing picture is replaced by a box with a text. The box has the size of the picture if that is wider than this;
 * otherwise, it has the full width, so that the text fits.
 */
const MIN_WIDTH_FOR_TEXT = 150;

/** A picture within a text. It has its original size, but is never wider than the text or higher than the window. */
export function HtmlOfflineImage({
  width: givenWidth,
  height: givenHeight,
  onPress,
  ...props
}: HtmlOfflineImageProps) {
  const window = useWindowDimensions();
  const { boxRef, size, ...pictureSize } = usePictureSize(props.source.uri);
  const hasGivenSize = !!givenWidth && !!givenHeight;
  const hasFixedHeight = pictureSize.hasFixedHeight && !hasGivenSize;
  /** Height that is reserved while the size of the picture is unknown. */
  const fixedHeight = Math.min(Math.max(250, window.width * 0.6), window.height / 2);

  const ratio = hasGivenSize ? givenWidth / givenHeight : size && size.width / size.height;
  const width = givenWidth ?? size?.width;
  const maxHeight = hasFixedHeight ? fixedHeight : window.height;
  const maxWidth = ratio && width && Math.min(width, maxHeight * ratio);
  // While the picture is loading, reserve a fixed height. If its size is still unknown afterwards, it is missing: then
  // only reserve the height of the text that replaces it.
  const sizeStyle = maxWidth
    ? { aspectRatio: ratio, maxWidth }
    : { height: hasFixedHeight ? fixedHeight : Look.minTouchSize };
  const isWideEnoughForText = !!maxWidth && maxWidth > MIN_WIDTH_FOR_TEXT;
  const name = props['aria-label'];
  const picture = (
    <OfflineImage
      {...props}
      offlineSource={Images.offline_image}
      errorContent={<MissingPicture text={name} style={isWideEnoughForText && sizeStyle} />}
      lightbox={!onPress}
      resizeMode="contain"
      onSize={hasGivenSize ? undefined : pictureSize.onSize}
      style={[styles.picture, sizeStyle]}
    />
  );
  return (
    <View
      ref={boxRef}
      style={[
        styles.box,
        hasFixedHeight && { height: fixedHeight },
        isWideEnoughForText && { maxWidth },
      ]}
    >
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

type MissingPictureProps = { text?: string; style: StyleProp<ViewStyle> };
const MissingPicture = ({ text = 'This picture is missing.', style }: MissingPictureProps) => (
  <View style={[styles.missing, style]}>
    <Icon name="image" size={20} color={Look.iconColor} />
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
    backgroundColor: Look.insetBackground,
  },
  text: { ...textStyles.text, flexShrink: 1 },
});
