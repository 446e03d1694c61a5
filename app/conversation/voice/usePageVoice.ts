import { useState } from 'react';
import type { ReadAnswer } from '~/core/api/conversations/sessionMarks';
import type { LiveThread } from '~/core/thread/LiveThread';
import { createStore } from '~/lib/store';
import { useKeepReading } from './reading/useKeepReading';

export type PageVoice = ReturnType<typeof usePageVoice>;

/** The speech and read state that the pieces of a thread page share. All of it keeps its identity. */
export function usePageVoice(session: string, thread: LiveThread) {
  const [receipts] = useState(() => createStore<ReadAnswer | null>(null));
  const [voiceMode] = useState(() => createStore(false));
  return {
    /** What the server last said about a room's read receipts. */
    receipts,
    /** Hands-free is on, so the agent should reply for the ear. */
    voiceMode,
    keepReading: useKeepReading(session, thread),
  };
}
