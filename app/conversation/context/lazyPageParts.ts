/*
 * Each constant hands `lazyPart` a loader that imports one module on demand and picks its single
 * named export, so nothing here pulls in a strip, bar or sheet statically. That holds only while
 * no code that loads with the page imports the same module statically: the bundler would then put
 * it back among the code fetched up front.
 */
import { lazyPart } from '~/lib/async/lazyPart';

// The pieces of a thread page that most threads never show.
export const LazyAgentsStrip = lazyPart(async () => (await import('~/conversation/agents/AgentsStrip')).AgentsStrip);
export const LazyBackgroundTasksStrip = lazyPart(
  async () => (await import('~/conversation/agents/BackgroundTasksStrip')).BackgroundTasksStrip,
);
export const LazyBubbleMenuKey = lazyPart(
  async () => (await import('~/conversation/menu/BubbleMenuKey')).BubbleMenuKey,
);
export const LazyDelegateStrip = lazyPart(
  async () => (await import('~/conversation/rooms/DelegateStrip')).DelegateStrip,
);
export const LazyFindBar = lazyPart(async () => (await import('~/conversation/find/FindBar')).FindBar);
export const LazyPersonChip = lazyPart(async () => (await import('~/conversation/rooms/PersonChip')).PersonChip);
export const LazyRoomTools = lazyPart(async () => (await import('~/conversation/rooms/RoomTools')).RoomTools);
export const LazySealedThread = lazyPart(async () => (await import('~/conversation/page/SealedThread')).SealedThread);
export const LazyThreadSheets = lazyPart(async () => (await import('~/conversation/page/ThreadSheets')).ThreadSheets);
