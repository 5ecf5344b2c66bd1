import { useRef } from 'react';
import { Image, StyleSheet, Text, useWindowDimensions, View } from 'react-native';
import { Colors, Images, Look } from '../shell/theme';
import { Accessors } from '../storage/Accessors';
import { Icon } from '../widgets/Icon';
import { OfflineImage } from '../widgets/OfflineImage';
import { Touch } from '../widgets/Touch';
import { textStyles } from '../widgets/textStyles';
import type { HubForm } from './hubForm';

type HubCoverFieldProps = {
  cover: HubForm['ImagePath'];
  onChange: (cover: HubForm['ImagePath']) => void;
};

export function HubCoverField({ cover, onChange }: HubCoverFieldProps) {
  const { height } = useWindowDimensions();
  const isPicking = useRef(false);
  const ImagePath = typeof cover === 'string' ? cover : cover.path;

  const pick = async () => {
    if (isPicking.current) return;
    isPicking.current = true;
    const { choosePhoto } = await import('../widgets/attachments/sources');
    const photo = await choosePhoto().finally(() => {
      isPicking.current = false;
    });
    if (photo) onChange(photo);
  };

  return (
    <Touch
      aria-label={ImagePath ? CHANGE : 'Add a cover image'}
      onPress={() => void pick()}
      style={[styles.box, { height: height / 4 }]}
    >
      {ImagePath ? (
        <>
          <OfflineImage
            source={{ uri: Accessors.Hub.getCoverImage({ ImagePath }) }}
            offlineSource={Images.DefaultCover_Hub}
            resizeMode="cover"
            style={styles.picture}
            alt=""
          />
          <Image source={Images.gradient} resizeMode="stretch" style={styles.picture} />
          <Text style={styles.text}>{CHANGE}</Text>
        </>
      ) : (
        <View style={styles.disc}>
          <Icon name="camera" size={40} color={Colors.white} />
        </View>
      )}
    </Touch>
  );
}

const CHANGE = 'Tap to update cover image';

const styles = StyleSheet.create({
  box: {
    marginBottom: Look.space.l,
    borderRadius: Look.radius.card,
    overflow: 'hidden',
    backgroundColor: '#A9B0BA',
  },
  picture: { position: 'absolute', inset: 0, width: '100%', height: '100%' },
  disc: { padding: Look.space.m },
  text: { ...textStyles.strong, color: Colors.white },
});
