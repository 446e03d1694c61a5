import type { NavigateFunction } from 'react-router';
import type { KeepReading } from '~/conversation/voice/reading/KeepReading';
import type { LiveThread } from '~/core/thread/LiveThread';
import type { Outgoing, SendContext } from '~/core/thread/sends';
import type { Store } from '~/lib/store';
import type { StatusNote } from '~/shell/notices/useStatusNote';

/** How a text is sent. */
export type SendOptions = Omit<Outgoing, 'text'> & Pick<SendContext, 'fromBox' | 'replaces'>;

/** What sending and the message operations need from the thread's page. */
export interface ThreadDeps {
  session: string;
  thread: LiveThread;
  /** A chat with people over another network. */
  isRoom: boolean;
  /** The agent that works in the thread; empty in a chat with people. */
  ownAgent: string;
  /** Whether the next message jumps the queue for a free session. */
  runNow: Store<boolean>;
  keepReading?: Pick<KeepReading, 'beforeSend'>;
  /** Whether hands-free is on. */
  voiceMode?: Store<boolean>;
  /** The thread is docked over another page, which a new branch must not leave. */
  docked?: boolean;
  showNote: (note: StatusNote | null) => void;
  /** Removes a message from the timeline at once. */
  hideMessage: (id: string) => void;
  /** Offers to continue a frozen thread on this host, beginning with the text. */
  continueHere: (text: string) => void;
  navigate: NavigateFunction;
}
