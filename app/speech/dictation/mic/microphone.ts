import { openMicHold } from '~/core/native/micOpen';
import { openChosenMicrophone, stopTracks } from '~/core/native/speech/audioDevices';
import { type Clock, systemClock } from '~/lib/time';

const formats = ['audio/ogg;codecs=opus', 'audio/webm;codecs=opus', 'audio/webm', 'audio/mp4'];
const levelSamples = 1_024;
/** The rumble of a car or a fan lies below this, and speech mostly above, in Hz. */
const rumbleBelow = 150;

/** An open microphone. */
export interface Microphone {
  /** The loudness of this moment (RMS), 0 while none can be read. Absent where levels cannot be measured at all. */
  level?(): number;
  /** Begins a piece of audio. The returned function ends it and gives what it holds. */
  record(): () => Promise<Blob>;
  close(): void;
}

/** The sound of the open microphone passes through it. */
let sound: AudioContext | undefined;

/**
 * A clock that is on time while the microphone is open, also in a hidden page. There a browser runs timers once a second or
 * less often, in which whole phrases would be missed, so the sound drives this one.
 */
export const soundClock: Clock = {
  now: systemClock.now,
  after(ms, job) {
    let due: (() => void) | undefined = job;
    const run = () => {
      const now = due;
      due = undefined;
      now?.();
    };
    if (sound) {
      const silence = new ConstantSourceNode(sound, { offset: 0 });
      silence.onended = run;
      silence.connect(sound.destination);
      silence.start();
      silence.stop(sound.currentTime + ms / 1_000);
    }
    // The microphone may close before.
    const cancelTimer = systemClock.after(ms, run);
    return () => {
      due = undefined;
      cancelTimer();
    };
  },
};

function createAudioContext(): AudioContext | undefined {
  try {
    const context = new AudioContext();
    context.resume().catch(() => {});
    return context;
  } catch {
    return undefined;
  }
}

function levelReader(context: AudioContext, stream: MediaStream): (() => number) | undefined {
  const samples = new Float32Array(levelSamples);
  try {
    const analyser = new AnalyserNode(context, { fftSize: levelSamples });
    const filter = new BiquadFilterNode(context, { type: 'highpass', frequency: rumbleBelow });
    context.createMediaStreamSource(stream).connect(filter).connect(analyser);
    return () => {
      if (context.state !== 'running') {
        context.resume().catch(() => {});
        return 0;
      }
      analyser.getFloatTimeDomainData(samples);
      return Math.sqrt(samples.reduce((sum, sample) => sum + sample * sample, 0) / levelSamples);
    };
  } catch {
    return undefined;
  }
}

function recordPiece(stream: MediaStream): () => Promise<Blob> {
  const mimeType = formats.find((format) => MediaRecorder.isTypeSupported(format));
  const recorder = new MediaRecorder(stream, { mimeType });
  const chunks: Blob[] = [];
  recorder.ondataavailable = ({ data }) => chunks.push(data);
  const stopped = new Promise((resolve) => recorder.addEventListener('stop', resolve));
  recorder.start();
  return async () => {
    // A stopped recorder forgets the type that it chose.
    const actual = recorder.mimeType;
    if (recorder.state !== 'inactive') recorder.stop();
    await stopped;
    const [type] = (actual || chunks[0]?.type || mimeType || 'audio/webm').split(';');
    return new Blob(chunks, { type });
  };
}

/**
 * Opens the microphone that the user chose, or the system's. Fails when it is refused. `onGone`: the system has taken it
 * away, as for a phone call.
 */
export async function openMicrophone(onGone: () => void): Promise<Microphone> {
  // Made before anything is awaited: a browser lets it run only as part of the user's tap.
  const context = createAudioContext();
  const closeContext = () => void context?.close().catch(() => {});
  const stream = await openChosenMicrophone({ echoCancellation: true, noiseSuppression: true }).catch((error) => {
    closeContext();
    throw error;
  });
  for (const track of stream.getTracks()) track.addEventListener('ended', onGone);
  const release = openMicHold();
  sound = context;
  return {
    level: context && levelReader(context, stream),
    record: () => recordPiece(stream),
    close() {
      if (sound === context) sound = undefined;
      stopTracks(stream);
      closeContext();
      release();
    },
  };
}

const quietestSpeech = 0.008;
const timesFloor = 3;
/**
 * The levels of 2.5 s. Speech has a gap in any such time, however long the sentence, and a new noise counts as speech for no
 * longer.
 */
const recentLevels = 50;

/** Tells speech from the noise of the room, which is the quietest of the last levels. */
export class SpeechDetector {
  private recent: number[] = [];
  private peak = 0;

  /** Takes the next level (RMS), 50 ms after the last, and says whether it is speech. */
  isSpeech(level: number): boolean {
    // A microphone takes a moment to start, which says nothing about the room.
    if (!level && !this.hasLevel) return false;
    this.peak = Math.max(this.peak, level);
    this.recent = [...this.recent, level].slice(-recentLevels);
    return level > quietestSpeech && level > Math.min(...this.recent) * timesFloor;
  }

  /** Whether any sound has arrived at all. */
  get hasLevel(): boolean {
    return this.peak > 0;
  }

  get peakDb(): number {
    return this.hasLevel ? Math.round(20 * Math.log10(this.peak)) : -100;
  }
}
