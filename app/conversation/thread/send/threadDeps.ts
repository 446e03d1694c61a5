import type { NavigateFunction } from 'react-router';
import type { ComposerHandle } from '~/composer/draft/ComposerDraftKeeper';
import type { ReplyTarget } from '~/conversation/AnswerContext';
import type { LiveThread } from '~/core/thread/LiveThread';
import type { Store } from '~/lib/store';
import type { StatusNote } from '~/shell/notices/useStatusNote';

export interface SendOptions {
  replyTo?: ReplyTarget;
  /** The words are a suggestion of this source; "agent" for one that the agent itself made. */
  fromChip?: string;
}

/** What sending into a thread, and acting on its messages, need of the page that shows it. */
export interface ThreadDeps {
  session: string;
  thread: LiveThread;
  composer: ComposerHandle;
  /** A chat with people over another network. */
  isRoom: boolean;
  /** The agent that works in the thread; empty in a chat with people. */
  ownAgent: string;
  /** The next message goes before the others that wait for a free session. */
  runNow: Store<boolean>;
  showNote: (note: StatusNote | null) => void;
  /** Takes a message out of the page at once. */
  hideMessage: (id: string) => void;
  navigate: NavigateFunction;
}
