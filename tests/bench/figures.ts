/** One measured promise: what it costs, against something plain that was measured in the same run. */
export interface Figure {
  name: string;
  value: number;
  unit: string;
  baseline: number;
}

/** The time of one call, in ms: that of the fastest round, since whatever else the machine does only adds to it. */
export async function timeOf(run: () => void, { calls = 20, rounds = 12 } = {}): Promise<number> {
  const times: number[] = [];
  for (let round = 0; round < rounds; round += 1) {
    const start = performance.now();
    for (let call = 0; call < calls; call += 1) run();
    times.push((performance.now() - start) / calls);
    await frame();
  }
  return Math.min(...times);
}

export const frame = () => new Promise<void>((done) => requestAnimationFrame(() => setTimeout(done)));

/** Lets what has just been drawn come to rest. */
export async function settle(): Promise<void> {
  for (let frames = 0; frames < 30; frames += 1) await frame();
}

export async function until(isSo: () => boolean): Promise<void> {
  for (let frames = 0; !isSo(); frames += 1) {
    if (frames > 600) throw new Error('What the bench waits for did not come.');
    await frame();
  }
}
