import { MessageConverter } from '~/conversation/timeline/MessageConverter';
import type { TimelineItem } from '~/conversation/timeline/timeline';

export type StopMode = 'silence' | 'auto';

const repeatWindowMs = 5_000;

/** Gives the mode of each stop: one that closely follows another also silences what is being read aloud. */
export function createStopRule(): (now: number) => StopMode {
  let previous = Number.NEGATIVE_INFINITY;
  return (now) => {
    const mode = now - previous < repeatWindowMs ? 'silence' : 'auto';
    previous = now;
    return mode;
  };
}

/** The id of the message that carries the stop key while the agent runs: the newest one, if it is the agent's. */
export function stopKeyMessage(items: TimelineItem[]): string | undefined {
  const last = items.at(-1);
  const isReply = last?.kind === 'message' && last.message.role === 'assistant' && !last.message.compacted;
  // A reply without content has no row yet.
  return isReply && MessageConverter(last).content.length > 0 ? last.message.id : undefined;
}
