import { readStored, writeStored } from '~/lib/storage';
import { fromLegacyTextSize, legacyTextSizeKey, type TextSizeId, textSizeKey, textSizes } from './textSizes';

/**
 * Sent to the window when the user has chosen another text size; its detail is the new id. The page still has the old size,
 * so that a listener can note what is in sight.
 */
export const textSizeEvent = 'mivora:textsize';

const presetOf = (id: string) => textSizes.find((size) => size.id === id);

const store = (id: TextSizeId) => writeStored(textSizeKey, id === 'default' ? '' : id);

/** The chosen text size. A value of the legacy scale is migrated here, once. */
export function currentTextSize(): TextSizeId {
  const chosen = presetOf(readStored(textSizeKey));
  if (chosen) return chosen.id;
  const old = readStored(legacyTextSizeKey);
  if (!old) return 'default';
  writeStored(legacyTextSizeKey, '');
  const id = fromLegacyTextSize(old);
  store(id);
  return id;
}

/** Applies a size without storing it. */
function applyTextSize(id: string): void {
  const px = (presetOf(id) ?? presetOf('default'))?.px;
  document.documentElement.style.setProperty('--text-size', `${px}px`);
}

export function setTextSize(id: TextSizeId): void {
  store(id);
  window.dispatchEvent(new CustomEvent(textSizeEvent, { detail: id }));
  applyTextSize(id);
}

/** Moves along the scale by some steps, clamped to its ends. Returns the resulting size. */
export function stepTextSize(steps: number): TextSizeId {
  const now = currentTextSize();
  const at = textSizes.findIndex(({ id }) => id === now) + steps;
  const next = textSizes[Math.max(0, Math.min(at, textSizes.length - 1))]?.id ?? now;
  if (next !== now) setTextSize(next);
  return next;
}
