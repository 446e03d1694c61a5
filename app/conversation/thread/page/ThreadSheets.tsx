/*
 * Turns the name of the open sheet into a component and renders it, fetching its code on demand.
 * The map's type demands an entry for each name in `ThreadSheet` and ties that entry to the props
 * of the same name.
 */
import { type ComponentType, Suspense } from 'react';
import { lazyCode } from '~/lib/async/lazyModule';
import type { ThreadSheet } from './pageContext';

/** The props of a sheet of the page; everything else it reads from `useThreadPage`. */
export interface ThreadSheetProps<Name extends ThreadSheet['name']> {
  /**
   * Narrows the union to the member with this name, so a sheet sees just the data it is opened
   * with.
   */
  sheet: Extract<ThreadSheet, { name: Name }>;
  onClose: () => void;
}

/**
 * One lazy component shared by several names below; the host gets the whole sheet object and can
 * tell them apart by its name.
 */
const ActionSheet = lazyCode(() => import('~/conversation/menu/sheets/ActionSheetHost'));

/** Each sheet's code loads when it is first opened. */
const sheets: { [Name in ThreadSheet['name']]: ComponentType<ThreadSheetProps<Name>> } = {
  context: lazyCode(() => import('~/conversation/thread/context/ContextSheet')),
  groupInfo: lazyCode(() => import('~/conversation/rooms/GroupInfoSheet')),
  roomContact: lazyCode(() => import('~/conversation/rooms/RoomContactSheet')),
  delegate: lazyCode(() => import('~/conversation/rooms/handover/DelegateSheet')),
  continueIn: lazyCode(() => import('~/conversation/rooms/handover/ContinueInSheet')),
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
  inView: lazyCode(() => import('~/conversation/menu/sheets/InViewHost')),
  related: lazyCode(() => import('~/conversation/menu/sheets/RelatedHost')),
  openThreads: lazyCode(() => import('~/conversation/menu/sheets/OpenThreadsHost')),
  projectState: lazyCode(() => import('~/conversation/menu/sheets/ProjectStateHost')),
  restart: lazyCode(() => import('~/conversation/menu/sheets/RestartHost')),
  repo: lazyCode(() => import('~/conversation/menu/sheets/RepoHost')),
  usage: lazyCode(async () => ({ default: (await import('~/sessions/usage/UsageSheet')).UsageSheet })),
  bubbleBlocked: lazyCode(async () => ({
    default: (await import('~/sessions/menu/BubbleBlockedSheet')).BubbleBlockedSheet,
  })),
};

/** Shows the sheet that is open on a thread page. */
export function ThreadSheets<Name extends ThreadSheet['name']>({ sheet, onClose }: ThreadSheetProps<Name>) {
  // The cast keeps the lookup tied to `Name`, so the component found accepts this very sheet.
  const Open: ComponentType<ThreadSheetProps<Name>> = sheets[sheet.name as Name];
  // Without a fallback, nothing shows while the code loads. The key matters for names that share a
  // component: going from `rename` to `tags` mounts the host afresh, so no state carries over.
  return (
    <Suspense>
      <Open key={sheet.name} sheet={sheet} onClose={onClose} />
    </Suspense>
  );
}
