import { createContext, useContext } from 'react';
import { useStore } from '~/lib/store';
import type { ThreadActions } from './ThreadActions';

/** What can be done in the thread on screen. Null where a conversation can only be read. */
export const ThreadActionsContext = createContext<ThreadActions | null>(null);

export function useThreadActions(): ThreadActions {
  const actions = useContext(ThreadActionsContext);
  if (!actions) throw new Error('This belongs inside a thread page.');
  return actions;
}

/** Who takes part in the thread. */
export const useParticipants = () => useStore(useThreadActions().with);
