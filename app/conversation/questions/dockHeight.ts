import type { ChosenHeight } from '~/composer/box/composerHeight';

/** What the question has to fit into, in px. */
export interface DockSpace {
  /** The most that it may take without pushing anything else off the screen. */
  room: number;
  viewport: number;
  /** The window, with what the keyboard covers. */
  window: number;
  /** The bars are folded away, and the question may have the whole screen. */
  full: boolean;
}

/** The smallest height that the user can choose, if there is room for it. */
const leastPx = 96;
const leastRoomPx = 48;
const mostOfView = 0.75;

/** The dock's maximum height. */
export const roomForDock = ({ room, viewport, full }: DockSpace): number =>
  Math.max(leastRoomPx, full ? room : Math.min(mostOfView * viewport, room));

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
