/**
 * What a press means something to, such as a message that a swipe answers. Whatever else hears presses, and is neither a
 * key nor a link, marks itself with `data-taps`.
 */
const ownTaps = [
  'a, button, input, textarea, select, label, summary, details, video, audio, iframe',
  '[contenteditable]:not([contenteditable="false"])',
  ...['button', 'link', 'slider', 'menuitem', 'checkbox', 'switch', 'tab', 'option', 'dialog', 'menu', 'listbox'].map(
    (role) => `[role="${role}"]`,
  ),
  '.speech-bar, .composer, .footer, .dock, .card, [class*="-card"], .sheet, .sheet-wrap, .menu, .popover, .ask-dock',
  '.reading-popup, .bars-corner, .bars-tip, .floating-mic, [data-swipe-reply], [data-taps]',
].join();

/** Whether a tap here is meant for nothing in particular. */
export const isPlainContent = (target: EventTarget | null): boolean =>
  target instanceof Element && target.closest('.page') !== null && !target.closest(ownTaps);
