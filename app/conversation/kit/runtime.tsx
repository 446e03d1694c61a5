import { createContext, type ReactNode, useContext } from 'react';
import type { ComposerText } from '~/composer/composerText';

/**
 * What a thread lets its parts do. All of it is fed from outside: the kit keeps neither messages nor any state of the
 * agent.
 */
interface ThreadRuntime {
  isRunning: boolean;
  composer: ComposerText;
  /** Replies that are offered to the user. */
  suggestions: string[];
  /** Sends what is in the text box. */
  send: () => void;
  /** Stops the agent. */
  cancel: () => void;
}

const Runtime = createContext<ThreadRuntime | null>(null);

export const ThreadProvider = ({ runtime, children }: { runtime: ThreadRuntime; children: ReactNode }) => (
  <Runtime.Provider value={runtime}>{children}</Runtime.Provider>
);

export function useThreadRuntime(): ThreadRuntime {
  const runtime = useContext(Runtime);
  if (!runtime) throw new Error('This belongs inside a thread.');
  return runtime;
}
