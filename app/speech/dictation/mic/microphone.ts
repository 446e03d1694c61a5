import { openMicHold } from '~/core/device/micOpen';
import { chosenAudioDevice, stopTracks } from '~/core/native/speech/audioDevices';

const formats = ['audio/ogg;codecs=opus', 'audio/webm;codecs=opus', 'audio/webm', 'audio/mp4'];
const levelSamples = 1_024;

/** An open microphone. */
export interface Microphone {
  /** The loudness of this moment (RMS), 0 while none can be read. Absent where levels cannot be measured at all. */
  level?(): number;
  /** Begins a piece of audio. The returned function ends it and gives what it holds. */
  record(): () => Promise<Blob>;
  close(): void;
}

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
    context.createMediaStreamSource(stream).connect(analyser);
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

/** Opens the microphone that the user chose, or the system's. Fails when it is refused. */
export async function openMicrophone(): Promise<Microphone> {
  // Made before anything is awaited: a browser lets it run only as part of the user's tap.
  const context = createAudioContext();
  const closeContext = () => void context?.close().catch(() => {});
  const audio = { echoCancellation: true, noiseSuppression: true, deviceId: chosenAudioDevice('mic') || undefined };
  const stream = await navigator.mediaDevices.getUserMedia({ audio }).catch((error) => {
    closeContext();
    throw error;
  });
  const release = openMicHold();
  return {
    level: context && levelReader(context, stream),
    record: () => recordPiece(stream),
    close() {
      stopTracks(stream);
      closeContext();
      release();
    },
  };
}

const startingFloor = 0.004;
const quietestSpeech = 0.008;
const timesFloor = 3;
const floorRise = 0.05;

/** Tells speech from the noise of the room by its level, and follows that noise as it changes. */
export class SpeechDetector {
  private floor = startingFloor;
  private peak = 0;

  /** Takes the next level (RMS) and says whether it is speech. */
  isSpeech(level: number): boolean {
    this.peak = Math.max(this.peak, level);
    if (level > quietestSpeech && level > this.floor * timesFloor) return true;
    this.floor = level < this.floor ? level : this.floor + (level - this.floor) * floorRise;
    return false;
  }

  /** Whether any sound has arrived at all. */
  get hasLevel(): boolean {
    return this.peak > 0;
  }

  get peakDb(): number {
    return this.hasLevel ? Math.round(20 * Math.log10(this.peak)) : -100;
  }
}
