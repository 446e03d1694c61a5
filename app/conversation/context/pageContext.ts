import { type ComponentType, createContext, type ReactNode, useContext } from 'react';
import type { Composer } from '~/composer/useComposer';
import type { RoomDelegation } from '~/conversation/rooms/useDelegation';
import type { PageVoice } from '~/conversation/voice/useThreadVoice';
import type { SessionRow } from '~/core/model/sessionRow';
import type { LiveThread } from '~/core/thread/LiveThread';
import type { ThreadContent } from '~/core/thread/state';
import { useStore } from '~/lib/store';
import type { SheetAction } from '~/sessions/menu/threadActions';
import type { useFollow } from '~/shell/notices/useFollow';
import type { StatusNote, StatusNotes } from '~/shell/notices/useStatusNote';
import type { ThreadDockProps } from '~/speech/player/playerSlots';
import type { Arrival } from './arrival';

/** A sheet of the page, with what it is opened for. `ThreadSheets` has the component of each. */
export type ThreadSheet =
  | { name: 'action'; action: SheetAction }
  | { name: 'context' }
  | { name: 'groupInfo' }
  | { name: 'roomContact' }
  | { name: 'delegate' }
  | { name: 'continueIn'; text?: string }
  | { name: 'inView' }
  | { name: 'bubbleBlocked' }
  | { name: 'related' }
  | { name: 'openThreads' }
  | { name: 'projectState' }
  | { name: 'restart' }
  | { name: 'repo' }
  | { name: 'usage' };

/** The props of a sheet of the page; everything else it reads from `useThreadPage`. */
export interface ThreadSheetProps<Name extends ThreadSheet['name']> {
  sheet: Extract<ThreadSheet, { name: Name }>;
  onClose: () => void;
}

export interface ThreadFrameProps {
  onClose: () => void;
  /** Called while the user types. */
  onInput?: () => void;
  children: ReactNode;
}

/**
 * What the header, strips, menu and sheets of a thread page share. It keeps its identity while a reply streams: read
 * what changes with the stream through `useLiveField`.
 */
export interface ThreadPageModel extends PageVoice {
  /** Set while the thread is docked over another page. `Frame` takes the place of the page's header. */
  dock?: ThreadDockProps & { Frame: ComponentType<ThreadFrameProps> };
  session: string;
  thread: LiveThread;
  /** The thread's entry in the lists; undefined until it is found. */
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
  /** The agent's state, else "live" or "ended"; null while that is not known. */
  state: string | null;
  closed: boolean;
  project: string | undefined;
  /** The working folder; empty while it is not known. */
  cwd: string;
  /** The new-chat screen for the thread's folder. */
  newChatTo: string;
  /** The project's documents; null without a project or a screen for them. */
  docsLink: string | null;
  delegation: RoomDelegation;
  composer: Composer;
  /** For what the user begins here: its outcome finds them also once they have left the page. */
  follow: ReturnType<typeof useFollow>;
  /** Shows the find bar and focuses it, or hides it. */
  setFinding: (on: boolean) => void;
  showNote: (note: StatusNote | null) => void;
  /** Call it when a change begins, so that a failure names it. */
  begin: StatusNotes['begin'];
  /** Opens a sheet in place of any other; null closes it. */
  openSheet: (sheet: ThreadSheet | null) => void;
  /** Loads a message, scrolls to it and highlights the search terms in it. */
  goTo: (id: string, time?: number | null, terms?: string[]) => Promise<void>;
}

export const ThreadPageContext = createContext<ThreadPageModel | null>(null);

export function useThreadPage(): ThreadPageModel {
  const page = useContext(ThreadPageContext);
  if (!page) throw new Error('This belongs inside a thread page.');
  return page;
}

/** One field of the thread's live state. The component renders again only when that field changes. */
export const useLiveField = <Name extends keyof ThreadContent>(name: Name): ThreadContent[Name] =>
  useStore(useThreadPage().thread.view, (view) => view[name]);
