import { createContext, useContext } from 'react';
import { convertMessage } from '~/conversation/timeline/convertMessage';
import type { TimelineItem } from '~/conversation/timeline/timeline';
import { createStore, type ReadableStore, useStore } from '~/lib/store';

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
  return isReply && convertMessage(last).content.length > 0 ? last.message.id : undefined;
}

/** How a view stops the agent's turn. */
export interface TurnStop {
  stop: () => void;
  /** A store, so that no other row renders again when it changes. */
  key: ReadableStore<StopKey>;
}

interface StopKey {
  /** The message that shows the stop key. */
  on?: string;
  /** The user has pressed it, and the agent still works. */
  isStopping: boolean;
}

export const TurnStopContext = createContext<TurnStop>({ stop() {}, key: createStore({ isStopping: false }) });

export const useHasStopKey = (id: string) => useStore(useContext(TurnStopContext).key, ({ on }) => on === id);
