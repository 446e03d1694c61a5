// This file is also read by the build, which puts the boot script into the page: keep it free of imports.

/** The scale of the text size, smallest first; the root font size in px. */
export const textSizes = [
  { id: 'smallest', label: 'settings.textSizeSmallest', px: 9 },
  { id: 'smaller', label: 'settings.textSizeSmaller', px: 11 },
  { id: 'small', label: 'settings.textSizeSmall', px: 13 },
  { id: 'default', label: 'settings.textSizeDefault', px: 15 },
  { id: 'large', label: 'settings.textSizeLarge', px: 17 },
  { id: 'larger', label: 'settings.textSizeLarger', px: 19 },
  { id: 'largest', label: 'settings.textSizeExtraLarge', px: 21 },
  { id: 'huge', label: 'settings.textSizeHuge', px: 23 },
  { id: 'max', label: 'settings.textSizeLargest', px: 25 },
] as const;

type TextSizePreset = (typeof textSizes)[number];
export type TextSizeId = TextSizePreset['id'];

export const textSizeKey = 'mivora.chat.textSize2';
/** The legacy scale's key; its value is migrated once. */
export const legacyTextSizeKey = 'mivora.chat.textSize';
const legacyTextSizes: Record<string, TextSizeId> = { small: 'large', large: 'largest', larger: 'largest' };

/** Maps a value of the legacy scale to the current one. */
export const fromLegacyTextSize = (value: string): TextSizeId => legacyTextSizes[value] ?? 'small';

/** Sets the user's text size before the first paint. */
export const textSizeBootScript = `try {
  const sizes = ${JSON.stringify(Object.fromEntries(textSizes.map(({ id, px }) => [id, px])))};
  const old = localStorage.getItem(${JSON.stringify(legacyTextSizeKey)});
  const px =
    sizes[localStorage.getItem(${JSON.stringify(textSizeKey)})] ||
    (old && sizes[${JSON.stringify(legacyTextSizes)}[old] || 'small']);
  if (px) document.documentElement.style.setProperty('--text-size', px + 'px');
} catch {}`;
