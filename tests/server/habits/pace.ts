type Range = readonly [least: number, most: number];

/** How long a server takes for what it does, in ms: each time anything between two values. */
export const realPace = {
  /** Any answer. Now and then one takes `slowAnswer`. */
  answer: [150, 900],
  slowAnswer: [3_000, 4_000],
  /** The terminal of a thread whose agent doesn't run. */
  start: [5_000, 15_000],
  /** From an accepted message until the thread shows it. */
  echo: [1_000, 10_000],
  /** From there until the agent begins. */
  takeUp: [2_000, 40_000],
  /** Until it is said that the agent works, or has nothing more to do. */
  working: [0, 3_000],
  idle: [2_000, 2_000],
  /** A pause in a reply while tools run. */
  tools: [25_000, 35_000],
  /** The sound of a sentence. */
  sound: [1_000, 3_000],
  /** How far behind the music player, and the lists, are with a change. */
  player: [3_000, 3_000],
  lists: [10_000, 10_000],
} satisfies Record<string, Range>;

export type Pace = Record<keyof typeof realPace, Range>;

/** How often an answer is a slow one. */
const slowShare = 0.04;

/** Random numbers from 0 to 1 that are the same for the same seed. */
function randomNumbers(seed: number): () => number {
  let state = seed;
  return () => {
    state = (state + 0x6d2b79f5) | 0;
    let mixed = Math.imul(state ^ (state >>> 15), 1 | state);
    mixed = (mixed + Math.imul(mixed ^ (mixed >>> 7), 61 | mixed)) ^ mixed;
    return ((mixed ^ (mixed >>> 14)) >>> 0) / 2 ** 32;
  };
}

/** Returns how long each step takes this time. Without a pace, no time. */
export function delays(pace: Partial<Pace> = {}, seed = 1): (step: keyof Pace) => number {
  const random = randomNumbers(seed);
  return (step) => {
    const [least, most] = pace[step === 'answer' && random() < slowShare ? 'slowAnswer' : step] ?? [0, 0];
    return least + random() * (most - least);
  };
}
