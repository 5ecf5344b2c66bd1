import { deleteFile } from '../../platform/files/Utils';
import { openRecorder, type Recorder } from '../../platform/media/recorder';
import type { Sound } from '../../platform/media/sound';
import { EventLog } from '../../shell/store/EventLog';
import { observable } from '../../shell/store/observable';
import { loadSound } from '../media/audioPlayback';

/** `opening`: waiting for the microphone. `review`: there is a recording that can be played, saved or discarded. */
export type Phase = 'opening' | 'idle' | 'recording' | 'review' | 'playing';
type RecorderState = { phase: Phase; time: number; canPlay: boolean };

const TICK_MS = 100;

/** Records a voice note, and plays it back. Times are in milliseconds. */
export function createVoiceRecorder() {
  const state = observable<RecorderState>({ phase: 'opening', time: 0, canPlay: false });
  const updateState = (changes: Partial<RecorderState>) =>
    state.set({ ...state.get(), ...changes });
  let recorder: Recorder | null = null;
  let sound: Sound | undefined;
  let fileUrl: string | undefined;
  let startedAt = 0;
  let isClosed = false;
  let isStarting = false;
  let isStopping = false;

  let timer: ReturnType<typeof setInterval> | undefined;

  const updatePlayback = () => {
    const wasPlaying = state.get().phase === 'playing';
    const isPlaying = sound?.isPlaying() ?? wasPlaying;
    if (isPlaying || wasPlaying)
      updateState({ phase: isPlaying ? 'playing' : 'review', time: sound?.position() });
  };
  const handleTick = () => {
    const { phase } = state.get();
    if (phase === 'playing') updatePlayback();
    if (phase !== 'recording') return;
    if (recorder?.isRecording()) updateState({ time: Date.now() - startedAt });
    else void stopRecording().catch(EventLog.logError);
  };
  const discard = () => {
    sound?.release();
    sound = undefined;
    if (fileUrl) deleteFile(fileUrl).catch(() => {});
    fileUrl = undefined;
  };
  const stopPlaying = () => {
    sound?.pause();
    sound?.seek(0);
    updateState({ phase: 'review' });
  };

  const stopRecording = async () => {
    if (isStopping) return;
    isStopping = true;
    try {
      fileUrl = await recorder?.stop();
    } finally {
      isStopping = false;
      updateState({ phase: 'review', canPlay: false });
    }
    if (isClosed) discard();
    else updateState({ canPlay: !!fileUrl });
  };
  /**
   * Loads the recording for playback. Only call this when the user presses a button: otherwise, Safari may not load the
   * sound.
   */
  const loadRecording = async (recordingUrl: string) => {
    updateState({ canPlay: false });
    const opened = await loadSound(recordingUrl, { onEnd: stopPlaying, onChange: updatePlayback })
      .sound;
    if (fileUrl !== recordingUrl) return opened?.release();
    sound = opened;
    updateState({ canPlay: true });
  };

  return {
    get: state.get,
    listen: state.listen,
    /**
     * Opens the microphone. On phones, returns false if the user refuses the permission but can be asked again. Throws
     * if the microphone is blocked or missing, and in the browser also if the user refuses.
     */
    open: async () => {
      const opened = await openRecorder();
      if (isClosed) opened?.release();
      else recorder = opened;
      if (recorder) {
        updateState({ phase: 'idle' });
        timer = setInterval(handleTick, TICK_MS);
      }
      return recorder !== null || isClosed;
    },
    record: async () => {
      // Phones need a moment to start recording. Ignore a second press during this time: it would stop the new
      // recording.
      if (isStarting) return;
      isStarting = true;
      try {
        await recorder?.start();
      } finally {
        isStarting = false;
      }
      // The page was closed while the browser was opening the microphone again.
      if (isClosed) return recorder?.release();
      startedAt = Date.now();
      updateState({ phase: 'recording', time: 0 });
    },
    stop: async () => (state.get().phase === 'playing' ? stopPlaying() : stopRecording()),
    play: async () => {
      if (!sound && fileUrl) await loadRecording(fileUrl);
      if (!sound) return;
      sound.play();
      updateState({ phase: 'playing' });
    },
    reset: () => {
      discard();
      updateState({ phase: 'idle', time: 0, canPlay: false });
    },
    /** URL of the recording; undefined if there is none. The file is deleted by `reset` and `close`. */
    getFileUrl: () => fileUrl,
    isClosed: () => isClosed,
    close: () => {
      isClosed = true;
      clearInterval(timer);
      discard();
      recorder?.release();
    },
  };
}

const twoDigits = (value: number) => `${Math.floor(value) % 60}`.padStart(2, '0');

/** Formats milliseconds as minutes and seconds, e.g. "01:05.432". */
export const formatRecordingTime = (time: number) =>
  `${twoDigits(time / 60_000)}:${twoDigits(time / 1000)}.${Math.floor(time % 1000)}`;
