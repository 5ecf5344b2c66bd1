import type { ReactNode } from 'react';
import { Image, type ImageSourcePropType, StyleSheet, Text, View } from 'react-native';
import { Colors, Images, Look, Metrics } from '../../shell/theme';
import type { ForumAttachment } from '../../widgets/attachments/ForumAttachment';
import { Icon } from '../../widgets/Icon';
import { RemoveButton } from '../../widgets/RemoveButton';
import { Touch } from '../../widgets/Touch';
import { textStyles } from '../../widgets/textStyles';

const FILE_TYPE_ICONS: Record<string, ImageSourcePropType | undefined> = {
  image: Images.forum_icon_image,
  video: Images.forum_icon_video,
  doc: Images.forum_icon_document,
};

type FileFieldProps = {
  label: string;
  files: ForumAttachment[];
  onRemove: (file: ForumAttachment) => void;
  /** Text of the button that adds a file. If undefined, the button is hidden. */
  addButtonText?: string;
  disabled: boolean;
  onAdd: () => void;
};

export const FileField = ({
  label,
  files,
  onRemove,
  addButtonText,
  disabled,
  onAdd,
}: FileFieldProps) => (
  <View style={styles.field}>
    <Text style={styles.label}>{label}</Text>
    {files.map((file) => (
      <Row key={file.uri}>
        <Image
          source={FILE_TYPE_ICONS[file.fileType] ?? Images.forum_icon_audio}
          style={styles.fileIcon}
        />
        <View style={styles.names}>
          <Text numberOfLines={1} style={textStyles.strong}>
            {file.name}
          </Text>
          <Text style={textStyles.small}>{file.size}</Text>
        </View>
        <RemoveButton
          aria-label={`Remove ${file.name}`}
          disabled={disabled}
          onPress={() => onRemove(file)}
        >
          <Icon name="trash-2" color={disabled ? Look.iconColor : Look.errorColor} />
        </RemoveButton>
      </Row>
    ))}
    {!!addButtonText && (
      <Touch disabled={disabled} onPress={onAdd} style={[styles.row, styles.add]}>
        <Icon name="upload" color={disabled ? Look.iconColor : Colors.forumThemeBlue} />
        <Text style={[styles.addButtonText, disabled && styles.disabledText]}>{addButtonText}</Text>
      </Touch>
    )}
  </View>
);

const Row = ({ children }: { children: ReactNode }) => <View style={styles.row}>{children}</View>;

const styles = StyleSheet.create({
  field: { gap: Look.space.s, marginBottom: Metrics.formMargin },
  label: { ...textStyles.text, fontWeight: '500' },
  row: {
    minHeight: 52,
    flexDirection: 'row',
    alignItems: 'center',
    gap: Look.space.m,
    paddingLeft: Look.space.m,
    borderWidth: 1,
    borderStyle: 'dashed',
    borderColor: Colors.inputBorder,
    borderRadius: Look.radius.control,
  },
  add: { justifyContent: 'center', paddingLeft: 0 },
  addButtonText: { ...textStyles.strong, color: Colors.forumThemeBlue },
  disabledText: { color: Colors.textSecondary },
  fileIcon: { width: 30, height: 30 },
  names: { flex: 1, minWidth: 0 },
});
