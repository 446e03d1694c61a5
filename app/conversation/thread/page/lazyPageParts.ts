/*
 * Wraps optional pieces of the thread page so that each has its own dynamic import and loads apart
 * from the others.
 */
import { lazyPart } from '~/lib/async/lazyPart';

// The pieces of a thread page that most threads never show.
export const AgentsStrip = lazyPart(async () => (await import('~/conversation/agents/AgentsStrip')).AgentsStrip);
/**
 * The loader resolves to the named export itself, not to a module with a default, so the name must
 * match that module's export.
 */
export const BackgroundTasksStrip = lazyPart(
  async () => (await import('~/conversation/agents/BackgroundTasksStrip')).BackgroundTasksStrip,
);
export const BubbleMenuKey = lazyPart(async () => (await import('~/conversation/menu/BubbleMenuKey')).BubbleMenuKey);
export const DelegateStrip = lazyPart(
  async () => (await import('~/conversation/rooms/handover/DelegateStrip')).DelegateStrip,
);
export const FindBar = lazyPart(async () => (await import('~/conversation/find/FindBar')).FindBar);
export const PersonChip = lazyPart(async () => (await import('~/conversation/rooms/PersonChip')).PersonChip);
export const RoomTools = lazyPart(async () => (await import('~/conversation/rooms/RoomTools')).RoomTools);
