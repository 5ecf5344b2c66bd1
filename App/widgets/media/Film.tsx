import { useVideoPlayer, VideoView } from 'expo-video';
import { useEffect, useEffectEvent } from 'react';
import { StyleSheet } from 'react-native';
import { onUnplugged } from '../../platform/nativeModule';

export type FilmProps = { address: string; onFail: () => void };

export function Film({ address, onFail }: FilmProps) {
  const player = useVideoPlayer(address, (film) => film.play());
  const failed = useEffectEvent(onFail);
  useEffect(() => {
    const subscription = player.addListener('statusChange', ({ status }) => {
      if (status === 'error') failed();
    });
    return () => subscription.remove();
  }, [player]);
  useEffect(() => {
    const unplugged = onUnplugged(() => player.pause());
    return () => unplugged?.remove();
  }, [player]);
  return <VideoView player={player} contentFit="contain" nativeControls style={styles.film} />;
}

const styles = StyleSheet.create({ film: { flex: 1 } });
