import type { Json } from '../http/answers';
import type { Pace } from './pace';

interface Read {
  step: keyof Pace;
  answer: () => Promise<Json>;
  /** What it still says, as JSON, until a time in ms. */
  old?: { json: string; until: number };
}

const oldOf = ({ old }: Read) => (old && Date.now() < old.until ? old : undefined);

/** Reads that show a change only after some time. Until then they answer what they did before it. */
export class Behind {
  private readonly reads = new Map<string, Read>();

  constructor(private readonly delay: (step: keyof Pace) => number) {}

  /** What a read says of the time before a change, while it still does. */
  old(name: string): Json | undefined {
    const read = this.reads.get(name);
    const old = read && oldOf(read);
    return old && JSON.parse(old.json);
  }

  /** `name` tells one read from another. */
  async read(name: string, step: keyof Pace, answer: Read['answer']): Promise<Json> {
    const old = this.old(name);
    if (old) return old;
    this.reads.set(name, { step, answer });
    return answer();
  }

  /** Call it before something changes. */
  async keep(): Promise<void> {
    for (const read of this.reads.values()) {
      const ms = this.delay(read.step);
      // A second change doesn't hold up the first.
      if (ms && !oldOf(read)) read.old = { json: JSON.stringify(await read.answer()), until: Date.now() + ms };
    }
  }
}
