/** How a picture is zoomed and moved; times in ms, distances in px. */
export interface Zoom {
  s: number;
  x: number;
  y: number;
}

export const unzoomed: Zoom = { s: 1, x: 0, y: 0 };
export const maxZoom = 5;
/** Two taps within this are a double tap. */
export const doubleTapMs = 300;
/** A pointer that wanders further is neither a tap nor a long press. */
export const tapSlop = 10;
/** A pull down this long closes the viewer. */
export const closeDistance = 110;
export const longPressMs = 550;
