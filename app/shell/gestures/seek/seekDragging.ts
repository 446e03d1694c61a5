let presses = 0;

/** Whether any seek line is being dragged. Scrolling during that time does not count as the user's. */
export const isSeekDragging = () => presses > 0;

/** Adds a press on a seek line (1), or takes it away once it has ended (-1). */
export function countSeekPress(change: 1 | -1): void {
  presses += change;
}
