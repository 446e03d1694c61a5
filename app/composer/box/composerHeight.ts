import { viewportHeight } from '~/lib/dom/layout';
import { createStore } from '~/lib/store';
import { type ChosenHeight, storedHeight } from './storedHeight';

const stored = storedHeight('mivora.composerHeight');
let previewing = false;

/** The height of the composer's text box: what the user chose, or what a drag or a preview shows meanwhile. */
export const composerHeight = createStore(stored.get());
stored.subscribe(() => composerHeight.set(stored.get()));

/** Chooses the box's height; null, 0 and less let it follow its text. A drag stores only where it ends. */
export function setComposerHeight(height: ChosenHeight, persist = true): void {
  const chosen = height !== null && height > 0 ? Math.round(height) : null;
  previewing = false;
  if (persist) stored.set(chosen);
  composerHeight.set(chosen);
}

/** Shows a height until the box is emptied; the stored one stays. */
export function previewComposerHeight(height: number): void {
  previewing = true;
  composerHeight.set(Math.round(height));
}

/** Ends a preview: the stored height is in force again. */
export function dropComposerHeightPreview(): void {
  if (!previewing) return;
  previewing = false;
  composerHeight.set(stored.get());
}

const mostOfView = 0.6;
/** The height of a usual phone, for where there is no page. */
const phonePx = 700;

/** The largest height that the grip gives the box. */
export const composerMaxHeight = (): number => Math.round(mostOfView * (viewportHeight() || phonePx));
