import * as v from 'valibot';
import { viewportHeight } from '~/lib/dom/layout';
import { createStore, derivedStore, storedStore } from '~/lib/store';

/** A height in px that the user has chosen, or null for automatic. */
export type ChosenHeight = number | null;

/** Keeps a chosen height on the device, as plain digits. */
export const storedHeight = (key: string) =>
  storedStore<ChosenHeight>(key, v.pipe(v.number(), v.finite(), v.gtValue(0)), null, {
    read: Number,
    write: (height) => (height === null ? '' : String(height)),
  });

const stored = storedHeight('mivora.composerHeight');
/** A height that is shown in place of the stored one, during a drag or a preview. */
const temporary = createStore<{ height: ChosenHeight; preview: boolean } | null>(null);

/** The height of the composer's text box in px; null while it is automatic. */
export const composerHeight = derivedStore([stored, temporary], () => {
  const shown = temporary.get();
  return shown ? shown.height : stored.get();
});

/** Sets the box's height; null, 0 and less mean automatic. A drag passes `persist` false until it ends. */
export function setComposerHeight(height: ChosenHeight, persist = true): void {
  const chosen = height !== null && height > 0 ? Math.round(height) : null;
  if (persist) stored.set(chosen);
  temporary.set(persist ? null : { height: chosen, preview: false });
}

/** Shows a height until the box is emptied, without storing it. */
export const previewComposerHeight = (height: number): void =>
  temporary.set({ height: Math.round(height), preview: true });

/** Ends a preview, if there is one: the stored height applies again. */
export const dropComposerHeightPreview = (): void => temporary.set((shown) => (shown?.preview ? null : shown));

const maxViewportShare = 0.6;
/** Assumed where there is no window. */
const defaultViewportPx = 700;

/** The largest height that the grip gives the box. */
export const composerMaxHeight = (): number => Math.round(maxViewportShare * (viewportHeight() || defaultViewportPx));
