/*
 * Synthesises a short two-tone cue with Web Audio and sends it to the speaker chosen for the page.
 * Each call makes its own audio context, and a timer closes it again.
 */
import { chosenAudioDevice } from './audioDevices';

const tones = { listen: [660, 880], end: [520, 390] };
export type Cue = keyof typeof tones;

const closeAfterMs = 600;

interface SinkContext extends AudioContext {
  setSinkId?(id: string): Promise<void>;
}

function playTone(context: AudioContext, frequency: number, start: number): void {
  const tone = context.createOscillator();
  const volume = context.createGain();
  tone.frequency.value = frequency;
  // An exponential ramp cannot start at or reach zero, so 0.0001 serves as silence.
  volume.gain.setValueAtTime(0.0001, start);
  volume.gain.exponentialRampToValueAtTime(0.15, start + 0.02);
  volume.gain.exponentialRampToValueAtTime(0.0001, start + 0.1);
  tone.connect(volume).connect(context.destination);
  tone.start(start);
  tone.stop(start + 0.11);
}

/** Two short tones: rising when listening begins, falling when it ends. */
export async function playChime(cue: Cue): Promise<void> {
  try {
    const context: SinkContext = new AudioContext();
    // Set before the speaker switch, so the 600 ms must cover that wait as well as the tones,
    // which take 0.12 + 0.11 = 0.23 s.
    setTimeout(() => void context.close(), closeAfterMs);
    const speaker = chosenAudioDevice('speaker');
    if (speaker) await context.setSinkId?.(speaker).catch(() => {});
    for (const [at, frequency] of tones[cue].entries()) playTone(context, frequency, context.currentTime + at * 0.12);
  } catch {
    // Listening works without the chime if audio is unavailable.
  }
}
