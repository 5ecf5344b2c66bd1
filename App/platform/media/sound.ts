// Plays a sound. All times are in milliseconds.
import { createAudioPlayer, setAudioModeAsync } from 'expo-audio';

export type Sound = {
  play: () => void;
  pause: () => void;
  /** Undefined while the sound is buffering. */
  isPlaying: () => boolean | undefined;
  seek: (positionMs: number) => void;
  position: () => number;
  /** Undefined until the duration is known. */
  duration: () => number | undefined;
  release: () => void;
};

export type SoundListener = {
  onEnd: () => void;
  /**
   * Called when playback may have started or stopped, also if the system has paused it (headphones unplugged, incoming
   * call).
   */
  onChange: () => void;
};

/** Resolves when the sound can be played. Throws if it can't be loaded. */
export async function openSound(url: string, listener: SoundListener): Promise<Sound> {
  await setAudioModeAsync({ playsInSilentMode: true, allowsRecording: false });
  const player = createAudioPlayer(url);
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
    // Android reports a sound as paused while it is still buffering.
    isPlaying: () => !player.paused || (player.isBuffering ? undefined : false),
    seek: (positionMs) => void player.seekTo(positionMs / 1000),
    position: () => player.currentTime * 1000,
    duration: () => (player.duration > 0 ? player.duration * 1000 : undefined),
    release: () => player.release(),
  };
}
