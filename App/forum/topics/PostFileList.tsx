import type { ImageSourcePropType } from 'react-native';
import { Image, StyleSheet, View } from 'react-native';
import { getExtFromName, getNameFromPath } from '../../platform/files/Utils';
import { openLink } from '../../platform/openLink';
import { EventLog } from '../../shell/store/EventLog';
import { Colors, Images, Look } from '../../shell/theme';
import { Accessors } from '../../storage/Accessors';
import type { ForumPostFile } from '../../storage/records';
import { MediaPlayer } from '../../widgets/media/MediaPlayer';
import { openDocument } from '../../widgets/media/openDocument';
import { OfflineImage } from '../../widgets/OfflineImage';
import { Touch } from '../../widgets/Touch';

const FILE_TYPES = {
  image: ['image', 'gif', 'jpg', 'jpeg', 'png'],
  audio: ['audio', 'aac', 'wma', 'mp3', 'm4a'],
  video: ['video', 'mp4', 'wmv', 'mov'],
};
type FileKind = keyof typeof FILE_TYPES | 'doc';

const FILE_ICONS: Record<FileKind, ImageSourcePropType> = {
  image: Images.forum_icon_image,
  audio: Images.forum_icon_audio,
  video: Images.forum_icon_video,
  doc: Images.forum_icon_document,
};

const CANNOT_OPEN = 'Unable open the file';
const openFile = (fileUrl: string) =>
  fileUrl.startsWith('http')
    ? openLink(fileUrl).catch(EventLog.logError)
    : openDocument(fileUrl, CANNOT_OPEN);

const FILE_OPENERS = {
  audio: MediaPlayer.playAudio,
  video: MediaPlayer.playAttachedVideo,
  doc: openFile,
};

function kindOf({ fileType }: ForumPostFile, fileUrl: string): FileKind {
  const type = (fileType || getExtFromName(getNameFromPath(fileUrl))).toLowerCase();
  if (FILE_TYPES.image.includes(type)) return 'image';
  if (FILE_TYPES.audio.includes(type)) return 'audio';
  return FILE_TYPES.video.includes(type) ? 'video' : 'doc';
}

type PostFileListProps = { files: ForumPostFile[]; pictureSize?: number };

export function PostFileList({ files, pictureSize = Look.minTouchSize }: PostFileListProps) {
  if (files.length === 0) return null;
  return (
    <View style={styles.files}>
      {files.map((file, index) => {
        const fileUrl = Accessors.ForumPostFile.getFileURI(file) ?? '';
        const kind = kindOf(file, fileUrl);
        const name = file.name ?? getNameFromPath(fileUrl);
        if (kind === 'image') {
          return (
            <OfflineImage
              key={file.id ?? index}
              source={{ uri: fileUrl }}
              offlineSource={FILE_ICONS.image}
              lightbox
              aria-label={name}
              style={[styles.picture, { width: pictureSize, height: pictureSize }]}
            />
          );
        }
        return (
          <Touch
            key={file.id ?? index}
            aria-label={`Open ${name}`}
            onPress={() => void FILE_OPENERS[kind](fileUrl)}
            style={styles.tile}
          >
            <Image source={FILE_ICONS[kind]} style={styles.kind} />
          </Touch>
        );
      })}
    </View>
  );
}

const styles = StyleSheet.create({
  files: { flexDirection: 'row', flexWrap: 'wrap', gap: Look.space.s, marginTop: Look.space.s },
  picture: { borderRadius: Look.radius.step },
  tile: {
    borderRadius: Look.radius.step,
    borderWidth: 1,
    borderColor: Look.dividerColor,
    backgroundColor: Colors.white,
  },
  kind: { width: 30, height: 30 },
});
