import {
  Image,
  type ImageSourcePropType,
  StyleSheet,
  Text,
  useWindowDimensions,
  View,
} from 'react-native';
import { Colors, Images, Look } from '../../shell/theme';
import { Icon, type IconName } from '../Icon';
import { Touch } from '../Touch';

type SwipeableButtonProps = { onPress: () => void; width?: number };

/**
 * A button that appears when the user swipes a row. Screen readers offer it as an action with the name `label`, without
 * a swipe.
 */
export type SwipeableButton = {
  (props: SwipeableButtonProps): React.JSX.Element;
  label: string;
};

/**
 * Maximum default width of a button. Up to this limit, the width is a fraction of the window's width. Without a limit,
 * the buttons would push the row out of view in a wide window.
 */
const MAX_BUTTON_WIDTH = 80;

type CircleButtonOptions = {
  label: string;
  circleColor: string;
  icon?: IconName;
  picture?: ImageSourcePropType;
  caption?: string;
};

function createCircleButton({
  label,
  circleColor,
  icon,
  picture,
  caption,
}: CircleButtonOptions): SwipeableButton {
  function CircleButton({ onPress, width }: SwipeableButtonProps) {
    const window = useWindowDimensions().width;
    const defaultWidth = Math.min(MAX_BUTTON_WIDTH, window / (window < 350 ? 4 : 5));
    return (
      <Touch
        aria-label={label}
        onPress={onPress}
        style={[styles.touchArea, { width: width ?? defaultWidth }]}
      >
        {({ isPressed, isHovered }) => (
          <>
            <View
              style={[
                styles.circle,
                { backgroundColor: circleColor },
                isHovered && styles.hovered,
                isPressed && styles.pressed,
              ]}
            >
              {icon && <Icon name={icon} size={23} color={Colors.white} />}
              {picture && <Image source={picture} style={styles.picture} />}
            </View>
            {caption && <Text style={styles.caption}>{caption}</Text>}
          </>
        )}
      </Touch>
    );
  }
  return Object.assign(CircleButton, { label });
}

type ForumButtonOptions = {
  label: string;
  picture: ImageSourcePropType;
  size: number;
  tint?: string;
};

function createForumButton({ label, picture, size, tint }: ForumButtonOptions): SwipeableButton {
  function ForumButton({ onPress, width }: SwipeableButtonProps) {
    const window = useWindowDimensions().width;
    return (
      <Touch
        aria-label={label}
        onPress={onPress}
        style={[styles.panel, { width: width ?? Math.min(MAX_BUTTON_WIDTH, window / 6) }]}
      >
        <Image source={picture} style={{ width: size, height: size }} tintColor={tint} />
      </Touch>
    );
  }
  return Object.assign(ForumButton, { label });
}

export const SwipeableShareButton = createCircleButton({
  label: 'Share',
  circleColor: '#20AC69',
  icon: 'share',
});
export const SwipeableEditButton = createCircleButton({
  label: 'Edit',
  circleColor: '#26A1E0',
  icon: 'pencil',
});
export const SwipeableCopyButton = createCircleButton({
  label: 'Copy',
  circleColor: '#FBA634',
  icon: 'copy',
});
export const SwipeableDeleteButton = createCircleButton({
  label: 'Delete',
  circleColor: '#FE3020',
  icon: 'trash-2',
});
export const SwipeableMoveButton = createCircleButton({
  label: 'Move',
  circleColor: '#3377C7',
  picture: Images.libraryMoveFolderIconWhite,
});
export const SwipeablePrintButton = createCircleButton({
  label: 'Print',
  circleColor: '#FBA634',
  icon: 'file-text',
  caption: 'Print',
});
export const SwipeableDownloadButton = createCircleButton({
  label: 'Download',
  circleColor: '#55cf34',
  icon: 'download',
});
export const SwipeableCommentButton = createCircleButton({
  label: 'Comment',
  circleColor: '#20419A',
  icon: 'message-circle',
});
export const SwipeableForumReportButton = createForumButton({
  label: 'Report',
  picture: Images.forum_icon_report_user,
  size: 18,
});
export const SwipeableForumDeleteButton = createForumButton({
  label: 'Delete',
  picture: Images.forum_delete,
  size: 25,
});
export const SwipeableForumAttachmentButton = createForumButton({
  label: 'Attachments',
  picture: Images.forum_icon_attachment,
  size: 20,
  tint: Colors.forumThemeBlue,
});

const styles = StyleSheet.create({
  // The focus ring is inside the button, because the row clips everything outside.
  touchArea: { alignSelf: 'stretch', minWidth: 0, outlineOffset: -4 },
  circle: {
    width: 40,
    height: 40,
    borderRadius: 20,
    alignItems: 'center',
    justifyContent: 'center',
  },
  hovered: { opacity: 0.9 },
  pressed: { opacity: 0.6 },
  picture: { width: 20, height: 20 },
  caption: { fontSize: 13, color: '#696969' },
  panel: {
    alignSelf: 'stretch',
    minWidth: 0,
    backgroundColor: Look.tintBlue,
    borderTopLeftRadius: 5,
    borderBottomLeftRadius: 5,
  },
});
