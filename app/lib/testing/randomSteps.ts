import { expect } from 'vitest';

/** As many random steps. The same number brings the same ones. */
function randomSteps<Step>(steps: readonly Step[], count: number, seed: number): Step[] {
  let state = seed * 7_919;
  const random = () => {
    state = (state * 48_271) % 2_147_483_647;
    return state / 2_147_483_647;
  };
  return Array.from({ length: count }, () => steps[Math.floor(random() * steps.length)] as Step);
}

interface RandomPlay<Step> {
  /** What can happen. What is listed twice happens twice as often. */
  steps: readonly Step[];
  /** Sequences that random ones seldom reach. */
  fixed?: readonly (readonly Step[])[];
  runs: number;
  length: number;
  /** Plays a sequence from the start. Resolves to what went wrong, if anything. */
  play(sequence: readonly Step[]): Promise<string | undefined>;
}

/** Plays random sequences of what can happen. Fails with the shortest one that it finds for a fault. */
export async function playRandomSteps<Step>({ steps, fixed = [], runs, length, play }: RandomPlay<Step>) {
  /** Leaves out every step that the fault doesn't need. */
  const shorten = async (sequence: readonly Step[]): Promise<readonly Step[]> => {
    for (let at = 0; at < sequence.length; at += 1) {
      const shorter = sequence.toSpliced(at, 1);
      if (await play(shorter)) return shorten(shorter);
    }
    return sequence;
  };
  for (let run = 1; run <= fixed.length + runs; run += 1) {
    const sequence = fixed[run - 1] ?? randomSteps(steps, length, run - fixed.length);
    if (!(await play(sequence))) continue;
    const shortest = await shorten(sequence);
    expect.fail(`${await play(shortest)}\n${shortest.join(' → ')}`);
  }
}
