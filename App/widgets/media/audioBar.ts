import type { Listener, Sound } from '../../platform/media/sound';
import { held } from '../../shell/store/held';

export type BarStatus = 'initial' | 'preparing' | 'prepared' | 'playing' | 'paused' | 'error';
/** Times are in milliseconds. */
type BarState = { status: BarStatus; now: number; total?: number };

const REWIND = 5000;
const TICK = 250;
/** Timeout for loading a sound. No other one can be started meanwhile, so a silent server would block all sounds. */
const PATIENCE = 30_000;
const SILENT: BarState = { status: 'initial', now: 0 };

/** Loads a sound. The promise resolves with undefined if that fails or takes too long, or when `giveUp` is called. */
export function soundAt(address: string, listener: Listener) {
  const opening = import('../../platform/media/sound')
    .then(({ openSound }) => openSound(address, listener))
    .catch(() => undefined);
  let giveUp = () => {};
  const sound = new Promise<Sound | undefined>((resolve) => {
    giveUp = () => resolve(undefined);
    setTimeout(giveUp, PATIENCE);
    void opening.then(resolve);
  });
  void sound.then((opened) => {
    if (!opened) void opening.then((late) => late?.release());
  });
  return { sound, giveUp };
}

/** Plays the sound of one `AudioPlayer`, and holds the state that the player shows. */
export function audioBar() {
  const state = held(SILENT);
  let sound: Sound | undefined;
  let tick: ReturnType<typeof setInterval> | undefined;
  let attempts = 0;
  let giveUp = () => {};

  const change = (status: BarStatus, now = sound?.position() ?? 0) => {
    clearInterval(tick);
    if (status === 'playing') tick = setInterval(look, TICK);
    state.set({ status, now, total: sound?.duration() });
  };
  const look = () => {
    const wasPlaying = state.get().status === 'playing';
    const isPlaying = sound?.isPlaying() ?? wasPlaying;
    if (isPlaying || wasPlaying) change(isPlaying ? 'playing' : 'paused');
  };
  const stop = () => {
    sound?.pause();
    sound?.seek(0);
    change('prepared', 0);
  };
  const release = () => {
    attempts += 1;
    giveUp();
    clearInterval(tick);
    sound?.release();
    sound = undefined;
    state.set(SILENT);
  };

  return {
    get: state.get,
    listen: state.listen,
    /** Loads the sound. Returns false if that fails, or if the sound has been released meanwhile. */
    prepare: async (address: string) => {
      release();
      const attempt = attempts;
      change('preparing');
      const opening = soundAt(address, { onEnd: stop, onChange: look });
      giveUp = opening.giveUp;
      const opened = await opening.sound;
      if (attempt !== attempts) {
        opened?.release();
        return false;
      }
      sound = opened;
      change(sound ? 'prepared' : 'error');
      return sound !== undefined;
    },
    play: () => {
      sound?.play();
      change('playing');
    },
    pause: () => {
      sound?.pause();
      change('paused');
    },
    stop,
    rewind: () => {
      const to = Math.max(0, (sound?.position() ?? 0) - REWIND);
      sound?.seek(to);
      change(state.get().status, to);
    },
    release,
  };
}
