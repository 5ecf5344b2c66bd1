// One sound that is played. All times are in milliseconds.
import { createAudioPlayer, setAudioModeAsync } from 'expo-audio';

export type Sound = {
  play: () => void;
  pause: () => void;
  /** Nothing while a slow line keeps that open. */
  isPlaying: () => boolean | undefined;
  seek: (to: number) => void;
  position: () => number;
  /** Nothing while it is not known. */
  duration: () => number | undefined;
  release: () => void;
};

export type Listener = {
  onEnd: () => void;
  /** It may play now, or no longer: the system pauses it when headphones are pulled out or somebody calls. */
  onChange: () => void;
};

/** Ready to be played. Fails when there is nothing to hear at this address. */
export async function openSound(address: string, listener: Listener): Promise<Sound> {
  await setAudioModeAsync({ playsInSilentMode: true, allowsRecording: false });
  const player = createAudioPlayer(address);
  try {
    await new Promise<void>((resolve, reject) => {
      player.addListener('playbackStatusUpdate', ({ isLoaded, error, didJustFinish }) => {
        if (error) reject(new Error(error));
        else if (isLoaded) resolve();
        if (didJustFinish) listener.onEnd();
        else listener.onChange();
      });
    });
  } catch (error) {
    player.release();
    throw error;
  }
  return {
    play: () => player.play(),
    pause: () => player.pause(),
    // Android calls a sound paused that waits for its line.
    isPlaying: () => !player.paused || (player.isBuffering ? undefined : false),
    seek: (to) => void player.seekTo(to / 1000),
    position: () => player.currentTime * 1000,
    duration: () => (player.duration > 0 ? player.duration * 1000 : undefined),
    release: () => player.release(),
  };
}
