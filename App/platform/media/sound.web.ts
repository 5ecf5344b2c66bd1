import type { Sound, SoundListener } from './sound';

export type { Sound } from './sound';

/** Waits only for the metadata, because Safari doesn't load the rest of a sound until it is played. */
const waitForMetadata = (player: HTMLAudioElement) =>
  new Promise<void>((resolve, reject) => {
    player.onloadedmetadata = () => resolve();
    player.onerror = () => reject(new Error(player.error?.message || 'Audio unavailable'));
  });

function release(player: HTMLAudioElement) {
  player.pause();
  player.onerror = null;
  player.removeAttribute('src');
  player.load();
}

export async function openSound(url: string, listener: SoundListener): Promise<Sound> {
  const player = new Audio(url);
  player.preload = 'auto';
  player.onended = listener.onEnd;
  player.onplay = listener.onChange;
  player.onpause = listener.onChange;
  try {
    await waitForMetadata(player);
  } catch (error) {
    release(player);
    throw error;
  }
  return {
    // `play` rejects if the sound is paused or released before it has started.
    play: () => void player.play().catch(() => {}),
    pause: () => player.pause(),
    isPlaying: () => !player.paused,
    seek: (positionMs) => {
      player.currentTime = positionMs / 1000;
    },
    position: () => player.currentTime * 1000,
    // The duration is infinite for some sounds that were recorded in a browser.
    duration: () => (Number.isFinite(player.duration) ? player.duration * 1000 : undefined),
    release: () => release(player),
  };
}
