import { Image, type ImageSourcePropType } from 'react-native';
import { AppConfig } from '../../shell/store/Config';
import { Images } from '../../shell/theme';
import type { ForumUserInfo } from '../../storage/records';
import { OfflineImage } from '../../widgets/OfflineImage';

type PersonPictureProps = {
  person?: ForumUserInfo;
  size: number;
  fallback?: ImageSourcePropType;
};

export const fullNameOf = ({ firstName = '', lastName = '' }: ForumUserInfo = {}) =>
  `${firstName} ${lastName}`.trim();

export function PersonPicture({ person, size, fallback = Images.avatar2 }: PersonPictureProps) {
  const style = { width: size, height: size, borderRadius: size / 2 };
  if (!person?.avatar) return <Image source={fallback} style={style} aria-hidden />;
  return (
    <OfflineImage
      source={{ uri: AppConfig.assetUrl + person.avatar }}
      offlineSource={fallback}
      style={style}
      aria-hidden
    />
  );
}
