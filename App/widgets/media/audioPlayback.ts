import type { Sound, SoundListener } from '../../platform/media/sound';
import { observable } from '../../shell/store/observable';

export type PlaybackStatus = 'initial' | 'preparing' | 'prepared' | 'playing' | 'paused' | 'error';
/** Times are in milliseconds. */
type PlaybackState = { status: PlaybackStatus; position: number; duration?: number };

const REWIND_MS = 5000;
const TICK_MS = 250;
/**
 * Timeout for loading a sound. While one is loading, no other sound can start, so a server that doesn't respond would
 * block all of them.
 */
const LOAD_SOUND_TIMEOUT_MS = 30_000;
const INITIAL_STATE: PlaybackState = { status: 'initial', position: 0 };

/**
 * Loads a sound. The promise `sound` resolves with undefined if loading fails or takes too long, or when
 * `cancelLoading` is called.
 */
export function loadSound(url: string, listener: SoundListener) {
  const opening = import('../../platform/media/sound')
    .then(({ openSound }) => openSound(url, listener))
    .catch(() => undefined);
  let cancelLoading = () => {};
  const sound = new Promise<Sound | undefined>((resolve) => {
    cancelLoading = () => resolve(undefined);
    setTimeout(cancelLoading, LOAD_SOUND_TIMEOUT_MS);
    void opening.then(resolve);
  });
  void sound.then((opened) => {
    if (!opened) void opening.then((lateSound) => lateSound?.release());
  });
  return { sound, cancelLoading };
}

/** Plays the sound of one `AudioPlayer`, and holds the state that the player shows. */
export function createAudioPlayback() {
  const state = observable(INITIAL_STATE);
  let sound: Sound | undefined;
  let timer: ReturnType<typeof setInterval> | undefined;
  let lastAttemptId = 0;
  let cancelLoading = () => {};

  const setStatus = (status: PlaybackStatus, position = sound?.position() ?? 0) => {
    clearInterval(timer);
    if (status === 'playing') timer = setInterval(updateStatus, TICK_MS);
    state.set({ status, position, duration: sound?.duration() });
  };
  const updateStatus = () => {
    const wasPlaying = state.get().status === 'playing';
    const isPlaying = sound?.isPlaying() ?? wasPlaying;
    if (isPlaying || wasPlaying) setStatus(isPlaying ? 'playing' : 'paused');
  };
  const stop = () => {
    sound?.pause();
    sound?.seek(0);
    setStatus('prepared', 0);
  };
  const release = () => {
    lastAttemptId += 1;
    cancelLoading();
    clearInterval(timer);
    sound?.release();
    sound = undefined;
    state.set(INITIAL_STATE);
  };

  return {
    get: state.get,
    listen: state.listen,
    /** Loads the sound. Returns false if loading fails, or if `release` was called meanwhile. */
    prepare: async (url: string) => {
      release();
      const attemptId = lastAttemptId;
      setStatus('preparing');
      const loading = loadSound(url, { onEnd: stop, onChange: updateStatus });
      cancelLoading = loading.cancelLoading;
      const opened = await loading.sound;
      if (attemptId !== lastAttemptId) {
        opened?.release();
        return false;
      }
      sound = opened;
      setStatus(sound ? 'prepared' : 'error');
      return sound !== undefined;
    },
    play: () => {
      sound?.play();
      setStatus('playing');
    },
    pause: () => {
      sound?.pause();
      setStatus('paused');
    },
    stop,
    rewind: () => {
      const to = Math.max(0, (sound?.position() ?? 0) - REWIND_MS);
      sound?.seek(to);
      setStatus(state.get().status, to);
    },
    release,
  };
}
