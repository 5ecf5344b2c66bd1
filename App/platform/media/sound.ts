// One sound that is played. All times are in milliseconds.
import { createAudioPlayer, setAudioModeAsync } from 'expo-audio';

export type Sound = {
  play: () => void;
  pause: () => void;
  seek: (to: number) => void;
  position: () => number;
  /** Nothing while it is not known. */
  duration: () => number | undefined;
  release: () => void;
};

/** Ready to be played. Fails when there is nothing to hear at this address. */
export async function openSound(address: string, onEnd: () => void): Promise<Sound> {
  await setAudioModeAsync({ playsInSilentMode: true, allowsRecording: false });
  const player = createAudioPlayer(address);
  try {
    await new Promise<void>((resolve, reject) => {
      player.addListener('playbackStatusUpdate', ({ isLoaded, error, didJustFinish }) => {
        if (error) reject(new Error(error));
        else if (isLoaded) resolve();
        if (didJustFinish) onEnd();
      });
    });
  } catch (error) {
    player.release();
    throw error;
  }
  return {
    play: () => player.play(),
    pause: () => player.pause(),
    seek: (to) => void player.seekTo(to / 1000),
    position: () => player.currentTime * 1000,
    duration: () => (player.duration > 0 ? player.duration * 1000 : undefined),
    release: () => player.release(),
  };
}
