import type { ChosenHeight } from '~/composer/box/storedHeight';

/** What surrounds the dock, in px. */
export interface DockSpace {
  viewport: number;
  window: number;
  /** Where the conversation begins. */
  threadTop: number;
  /** The height of everything in the footer except the dock. */
  restOfFooter: number;
  /** The bars are folded away, and the question may have the whole screen. */
  full: boolean;
}

/** The smallest height that the user can choose, if there is room for it. */
const leastPx = 96;
const leastRoomPx = 48;
/** The conversation above keeps this much; on the whole screen there is only a gap. */
const stripPx = 48;
const gapPx = 8;
const mostOfView = 0.75;

/** The dock's maximum height. */
export function roomForDock({ viewport, threadTop, restOfFooter, full }: DockSpace): number {
  const free = viewport - threadTop - restOfFooter;
  return Math.max(leastRoomPx, full ? free - gapPx : Math.min(mostOfView * viewport, free - stripPx));
}

/** The dock's height as the style sheet takes it. Without a chosen height it follows its question. */
export function fitDock(chosen: ChosenHeight, space: DockSpace): { height?: number; maxHeight: number } {
  const room = roomForDock(space);
  if (space.full) return { maxHeight: room };
  if (chosen !== null) return { height: Math.min(chosen, room), maxHeight: room };
  return { maxHeight: Math.min(room, space.window / 2) };
}

/** A height that the user drags the dock to, kept within what is useful. */
export const clampDockHeight = (height: number, room: number): number =>
  Math.max(Math.min(leastPx, room), Math.min(room, height));
