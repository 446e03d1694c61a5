/** One measured promise: what it costs, against something plain that was measured in the same run. */
export interface Figure {
  name: string;
  value: number;
  unit: string;
  baseline: number;
}

/** Something that is measured, and how many runs of it make one reading. */
export interface Work {
  run: () => void;
  calls: number;
}

function timeOf({ run, calls }: Work): number {
  const start = performance.now();
  for (let call = 0; call < calls; call += 1) run();
  return (performance.now() - start) / calls;
}

/**
 * Measures two things by turns, so that a machine that slows down slows both. The fastest reading of each counts: whatever
 * else the machine does only adds to the others, and the first ones are spent on compiling.
 */
export async function compare(name: string, work: Work, plain: Work, turns = 60): Promise<Figure> {
  let [value, baseline] = [Number.POSITIVE_INFINITY, Number.POSITIVE_INFINITY];
  for (let turn = 0; turn < turns; turn += 1) {
    value = Math.min(value, timeOf(work));
    await frame();
    baseline = Math.min(baseline, timeOf(plain));
    await frame();
  }
  return { name, value, unit: 'ms', baseline };
}

/** Measures something large against ten of its tenths, so that a ratio of 1 says that the cost grows with the size alone. */
export async function compareTenths(name: string, whole: Work, tenth: Work): Promise<Figure> {
  const figure = await compare(name, whole, tenth);
  return { ...figure, baseline: 10 * figure.baseline };
}

/** A place in the page that is as large as a phone. */
export function phone(): HTMLElement {
  const place = document.createElement('div');
  place.className = 'phone';
  return document.body.appendChild(place);
}

export const frame = () => new Promise<void>((done) => requestAnimationFrame(() => setTimeout(done)));

/** Await it inside an animation frame: that is painted once its task has run to the end. */
export const painted = () =>
  new Promise((done) => {
    const { port1, port2 } = new MessageChannel();
    port1.onmessage = done;
    port2.postMessage(null);
  });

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
