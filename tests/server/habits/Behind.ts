import type { Json } from '../http/answers';
import type { Pace } from './pace';

interface Read {
  step: keyof Pace;
  answer: () => Promise<Json>;
  /** What it said before each of the latest changes, as JSON. It still does until a time in ms. */
  past: { json: string; until: number }[];
}

/** Reads that show each change only after some time. Until then they answer what they did before it. */
export class Behind {
  private readonly reads = new Map<string, Read>();

  constructor(private readonly delay: (step: keyof Pace) => number) {}

  /** What a read says of the time before a change, while it still does. */
  old(name: string): Json | undefined {
    const old = this.reads.get(name)?.past.find(({ until }) => Date.now() < until);
    return old && JSON.parse(old.json);
  }

  /** `name` tells one read from another, also by who asks. */
  async read(name: string, step: keyof Pace, answer: Read['answer']): Promise<Json> {
    const old = this.old(name);
    if (old) return old;
    const now = await answer();
    this.reads.set(name, { step, answer, past: this.reads.get(name)?.past ?? [] });
    return now;
  }

  /** Call it before something changes. */
  async keep(): Promise<void> {
    for (const read of this.reads.values()) {
      const ms = this.delay(read.step);
      if (!ms) continue;
      // What it was about may have gone.
      const json = await read.answer().then(JSON.stringify, () => undefined);
      read.past = read.past.filter(({ until }) => Date.now() < until);
      if (json) read.past.push({ json, until: Date.now() + ms });
    }
  }
}
