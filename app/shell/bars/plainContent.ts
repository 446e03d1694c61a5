/**
 * What a tap means something to. Whatever else hears taps, and is neither a key nor a link, marks itself with `data-taps`;
 * a row that only listens for swipes doesn't.
 */
const ownTaps = [
  'a, button, input, textarea, select, label, summary, details, video, audio, iframe',
  '[contenteditable]:not([contenteditable="false"])',
  ...['button', 'link', 'slider', 'menuitem', 'checkbox', 'switch', 'tab', 'option', 'dialog', 'menu', 'listbox'].map(
    (role) => `[role="${role}"]`,
  ),
  '.speech-bar, .composer, .footer, .dock, .card, [class*="-card"], .sheet, .sheet-wrap, .menu, .popover, .ask-dock',
  '.reading-popup, .bars-corner, .bars-tip, .floating-mic, [data-taps]',
].join();

/** Whether a tap here is meant for nothing in particular. */
export const isPlainContent = (target: EventTarget | null): boolean =>
  target instanceof Element && target.closest('.page') !== null && !target.closest(ownTaps);
