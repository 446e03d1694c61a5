import { transcribeAudio } from '~/core/api/speech/voiceInput';
import type { QuietListenResult } from '~/core/native/speech/listen';
import { emitListenEvent, setActiveRecording } from '~/core/native/speech/listenEvents';
import { systemClock } from '~/lib/time';
import { openMicrophone } from './microphone';
import { Recording, type RecordingOptions, type RecordingResult } from './Recording';

export type RecorderHandle = Pick<Recording, 'stop' | 'cancel' | 'done'>;

let newest: Recording | undefined;

/** Starts a recorded dictation. `stopQuietListen` and `cancelQuietListen` reach it too. */
export function recordStretches(options: RecordingOptions): RecorderHandle {
  // Nothing could reach an earlier recording any more, and it would keep the microphone open.
  newest?.stop();
  const announced: RecordingOptions = {
    ...options,
    onReady() {
      options.onReady?.();
      emitListenEvent('ready');
    },
    onSpeech(at) {
      options.onSpeech?.(at);
      emitListenEvent('speech');
    },
  };
  const recording = new Recording(announced, { clock: systemClock, openMicrophone, transcribe: transcribeAudio });
  newest = recording;
  setActiveRecording(recording);
  void recording.done.then(() => {
    if (newest !== recording) return;
    newest = undefined;
    setActiveRecording(null);
  });
  return recording;
}

/** A recording's figures, under the names that the phone's recogniser gives its own. */
export const recordingStats = (result: RecordingResult, ranMs: number, chime: boolean) => ({
  code: 0,
  openMs: result.openMs,
  speechMs: -1,
  ranMs,
  chime,
  rmsPeak: result.peakDb,
  hush: `recorded meter:${result.meter}`,
  segmented: true,
  segments: result.words,
  stretches: result.stretches,
});

/** Records until the first words, and answers like `listenQuiet`. Plays no cue: `chime` only goes into the figures. */
export async function recordOnce({
  chime = false,
  quietMs,
}: {
  chime?: boolean;
  quietMs: number;
}): Promise<QuietListenResult> {
  const startedAt = Date.now();
  const segments: string[] = [];
  const result = await recordStretches({ once: true, quietMs, onSegment: (text) => text && segments.push(text) }).done;
  const { error } = result;
  return {
    text: segments.join(' '),
    error: error && error !== 'cancelled' ? `record_${error}` : error,
    stats: recordingStats(result, Date.now() - startedAt, chime),
  };
}
