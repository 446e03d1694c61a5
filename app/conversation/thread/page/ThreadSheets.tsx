import { type ComponentType, lazy, Suspense } from 'react';
import type { ThreadSheet } from './pageContext';

/** The props of a sheet of the page; everything else it reads from `useThreadPage`. */
export interface ThreadSheetProps<Name extends ThreadSheet['name']> {
  sheet: Extract<ThreadSheet, { name: Name }>;
  onClose: () => void;
}

const ActionSheet = lazy(() => import('~/conversation/menu/sheets/ActionSheetHost'));

/** Each sheet's code loads when it is first opened. */
const sheets: { [Name in ThreadSheet['name']]: ComponentType<ThreadSheetProps<Name>> } = {
  context: lazy(() => import('~/conversation/thread/context/ContextSheet')),
  groupInfo: lazy(() => import('~/conversation/rooms/GroupInfoSheet')),
  roomContact: lazy(() => import('~/conversation/rooms/RoomContactSheet')),
  delegate: lazy(() => import('~/conversation/rooms/handover/DelegateSheet')),
  continueIn: lazy(() => import('~/conversation/rooms/handover/ContinueInSheet')),
  rename: ActionSheet,
  tags: ActionSheet,
  quiet: ActionSheet,
  remind: ActionSheet,
  mute: ActionSheet,
  speech: ActionSheet,
  issue: ActionSheet,
  handoff: ActionSheet,
  move: ActionSheet,
  link: ActionSheet,
  inView: lazy(() => import('~/conversation/menu/sheets/InViewHost')),
  related: lazy(() => import('~/conversation/menu/sheets/RelatedHost')),
  openThreads: lazy(() => import('~/conversation/menu/sheets/OpenThreadsHost')),
  projectState: lazy(() => import('~/conversation/menu/sheets/ProjectStateHost')),
  restart: lazy(() => import('~/conversation/menu/sheets/RestartHost')),
  repo: lazy(() => import('~/conversation/menu/sheets/RepoHost')),
  usage: lazy(async () => ({ default: (await import('~/sessions/usage/UsageSheet')).UsageSheet })),
  bubbleBlocked: lazy(async () => ({
    default: (await import('~/sessions/menu/BubbleBlockedSheet')).BubbleBlockedSheet,
  })),
};

/** Shows the sheet that is open on a thread page. */
export function ThreadSheets<Name extends ThreadSheet['name']>({ sheet, onClose }: ThreadSheetProps<Name>) {
  const Open: ComponentType<ThreadSheetProps<Name>> = sheets[sheet.name as Name];
  return (
    <Suspense>
      <Open key={sheet.name} sheet={sheet} onClose={onClose} />
    </Suspense>
  );
}
