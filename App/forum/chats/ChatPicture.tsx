import { Images } from '../../shell/theme';
import { OfflineImage } from '../../widgets/OfflineImage';

type ChatPictureProps = { photo: string | null; isGroup: boolean; size: number };

export function ChatPicture({ photo, isGroup, size }: ChatPictureProps) {
  return (
    <OfflineImage
      source={{ uri: photo }}
      offlineSource={isGroup ? Images.forum_avatar_girl : Images.forum_avatar}
      style={{ width: size, height: size, borderRadius: size / 2 }}
      aria-hidden
    />
  );
}
