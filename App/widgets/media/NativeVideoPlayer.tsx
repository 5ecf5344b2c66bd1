import { useVideoPlayer, VideoView } from 'expo-video';
import { useEffect, useEffectEvent } from 'react';
import { StyleSheet } from 'react-native';
import { onHeadphonesUnplugged } from '../../platform/nativeModule';

export type NativeVideoPlayerProps = { url: string; onFail: () => void };

export function NativeVideoPlayer({ url, onFail }: NativeVideoPlayerProps) {
  const player = useVideoPlayer(url, (videoPlayer) => videoPlayer.play());
  const reportFailure = useEffectEvent(onFail);
  useEffect(() => {
    const subscription = player.addListener('statusChange', ({ status }) => {
      if (status === 'error') reportFailure();
    });
    return () => subscription.remove();
  }, [player]);
  useEffect(() => {
    const subscription = onHeadphonesUnplugged(() => player.pause());
    return () => subscription?.remove();
  }, [player]);
  return <VideoView player={player} contentFit="contain" nativeControls style={styles.video} />;
}

const styles = StyleSheet.create({ video: { flex: 1 } });
