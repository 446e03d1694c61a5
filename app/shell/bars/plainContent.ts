import { pageSelector } from '~/shell/pageSelectors';

/** Elements that handle taps themselves. */
const ownTaps = [
  'a, button, input, textarea, select, label, summary, details, video, audio, iframe',
  '[contenteditable]:not([contenteditable="false"])',
  ...['button', 'link', 'slider', 'menuitem', 'checkbox', 'switch', 'tab', 'option', 'dialog', 'menu', 'listbox'].map(
    (role) => `[role="${role}"]`,
  ),
  pageSelector.ownTaps,
].join();

/** Whether a tap on this target hits nothing interactive. */
export const isPlainContent = (target: EventTarget | null): boolean =>
  target instanceof Element && target.closest('.page') !== null && !target.closest(ownTaps);
