import { createContext, useContext } from 'react';
import type { Composer } from '~/composer/useComposer';
import type { SessionRow } from '~/core/sessions/sessionRow';
import type { LiveThread } from '~/core/thread/LiveThread';
import type { ThreadView } from '~/core/thread/state';
import { useStore } from '~/lib/store';
import type { StatusNote } from '~/shell/notices/useStatusNote';
import type { Arrival } from './arrival';

/** A sheet of the page, with what it is opened for. `ThreadSheets` has the component of each. */
export type ThreadSheet = { name: 'rename' };

/**
 * What the header, strips, menu and sheets of a thread page share. It keeps its identity while a reply streams: read
 * what changes with the stream through `useLiveField`.
 */
export interface ThreadPageModel {
  session: string;
  thread: LiveThread;
  /** What the lists say of the thread, once they know it. */
  row: SessionRow | undefined;
  title: string;
  arrival: Arrival;
  /** The agent that works in the thread; empty while it is not known, or where there is none. */
  agent: string;
  /** Neither a chat with people nor a quick chat. */
  hasAgent: boolean;
  sealed: boolean;
  /** This device has just ended the thread's run. */
  ended: boolean;
  /** The agent's own word for what it does, else "live" or "ended"; null while that is not known. */
  state: string | null;
  closed: boolean;
  composer: Composer;
  showNote: (note: StatusNote | null) => void;
  /** Opens a sheet in place of any other; null closes it. */
  openSheet: (sheet: ThreadSheet | null) => void;
  /** Loads a message and scrolls to it. */
  goTo: (id: string, time?: number | null) => Promise<void>;
}

export const ThreadPageContext = createContext<ThreadPageModel | null>(null);

export function useThreadPage(): ThreadPageModel {
  const page = useContext(ThreadPageContext);
  if (!page) throw new Error('This belongs inside a thread page.');
  return page;
}

/** One field of the thread's live state. The component renders again only when that field changes. */
export const useLiveField = <Name extends keyof ThreadView>(name: Name): ThreadView[Name] =>
  useStore(useThreadPage().thread.view, (view) => view[name]);
