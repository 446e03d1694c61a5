import type { NavigateFunction } from 'react-router';
import type { ComposerHandle } from '~/composer/draft/ComposerDraftKeeper';
import type { LiveThread } from '~/core/thread/LiveThread';
import type { StatusNote } from './useStatusNote';

/** What sending into a thread, and acting on its messages, need of the page that shows it. */
export interface ThreadDoors {
  session: string;
  thread: LiveThread;
  composer: ComposerHandle;
  /** The agent that works in the thread; empty in a chat with people. */
  ownAgent: string;
  showNote: (note: StatusNote | null) => void;
  navigate: NavigateFunction;
}
