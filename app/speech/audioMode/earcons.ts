import type { Gesture } from './GestureTracker';

export type Earcon = Gesture | 'tap' | 'listen' | 'sent' | 'error';

// biome-ignore format: one line for each sound
const earconTones: Record<Earcon, [hertz: number, ms: number][]> = {
  right: [[660, 50], [880, 60]],
  left: [[880, 50], [660, 60]],
  up: [[520, 50], [780, 70]],
  down: [[600, 50], [400, 70]],
  tap: [[700, 30]],
  'double-tap': [[740, 40], [740, 40]],
  'long-press': [[440, 120]],
  'two-right': [[523, 40], [659, 40], [784, 50]],
  'two-left': [[784, 40], [659, 40], [523, 50]],
  palm: [[300, 140]],
  listen: [[660, 60], [990, 90]],
  sent: [[523, 60], [784, 60], [1047, 90]],
  error: [[330, 90], [262, 120]],
};

const loudness = 0.18;
/** An exponential ramp cannot start or end at zero. */
const silence = 0.0001;
const riseSeconds = 0.01;
const gapSeconds = 0.015;
/** A running context keeps the device's sound hardware awake, even in silence. */
const suspendAfterMs = 30_000;

let earconContext: AudioContext | undefined;
let suspendTimer: ReturnType<typeof setTimeout> | undefined;

/** The one context that all earcons play in. A browser lets it run only after a touch, so every touch calls this. */
export function ensureEarconContext(): AudioContext | undefined {
  try {
    earconContext ??= new AudioContext();
    if (earconContext.state === 'suspended') earconContext.resume().catch(() => {});
    clearTimeout(suspendTimer);
    suspendTimer = setTimeout(() => earconContext?.suspend().catch(() => {}), suspendAfterMs);
  } catch {
    // The page works without its tones.
  }
  return earconContext;
}

function playTone(context: AudioContext, hertz: number, start: number, end: number): void {
  const tone = new OscillatorNode(context, { frequency: hertz });
  const volume = new GainNode(context);
  volume.gain.setValueAtTime(silence, start);
  volume.gain.exponentialRampToValueAtTime(loudness, start + riseSeconds);
  volume.gain.exponentialRampToValueAtTime(silence, end);
  tone.connect(volume).connect(context.destination);
  tone.start(start);
  tone.stop(end + riseSeconds);
}

/** Plays the short tones that answer a gesture or an event. */
export function playEarcon(kind: Earcon): void {
  const context = ensureEarconContext();
  if (!context) return;
  try {
    let start = context.currentTime;
    for (const [hertz, ms] of earconTones[kind]) {
      const end = start + ms / 1_000;
      playTone(context, hertz, start, end);
      start = end + gapSeconds;
    }
  } catch {
    // The page works without its tones.
  }
}
