import { ThreadPage } from '~/conversation/thread/page/ThreadPage';
import type { ThreadDockProps } from '~/speech/player/playerSlots';
import { DockFrame } from './DockFrame';

/** A thread in small, docked at the foot of another page. */
export const ThreadDock = (dock: ThreadDockProps) => (
  <ThreadPage key={dock.session} session={dock.session} dock={{ ...dock, Frame: DockFrame }} />
);
