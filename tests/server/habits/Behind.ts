import type { Json } from '../http/answers';
import type { Pace } from './pace';

interface Read {
  step: keyof Pace;
  answer: () => Promise<Json>;
  /** What it still says, as JSON, until a time in ms. */
  old?: { json: string; until: number };
}

const isOld = ({ old }: Read) => old !== undefined && Date.now() < old.until;

/** Reads that show a change only after some time. Until then they answer what they did before it. */
export class Behind {
  private readonly reads = new Map<string, Read>();

  constructor(private readonly delay: (step: keyof Pace) => number) {}

  /** `name` tells one read from another. */
  async read(name: string, step: keyof Pace, answer: Read['answer']): Promise<Json> {
    const read = this.reads.get(name);
    if (read?.old && isOld(read)) return JSON.parse(read.old.json);
    this.reads.set(name, { step, answer });
    return answer();
  }

  /** Call it before something changes. */
  async keep(): Promise<void> {
    for (const read of this.reads.values()) {
      const ms = this.delay(read.step);
      // A second change doesn't hold up the first.
      if (ms && !isOld(read)) read.old = { json: JSON.stringify(await read.answer()), until: Date.now() + ms };
    }
  }
}
