import { createStore } from '~/lib/store';

/** Whether the user drives the app by arrow keys, which scroll as a side effect. */
export const isDpad = () => document.documentElement.classList.contains('dpad');

/** In arrow-key navigation, the arrows across a slider move the focus. Otherwise a remote control could not leave it. */
export function leavesSlider({ key, currentTarget }: { key: string; currentTarget: Element }): boolean {
  const across = currentTarget.ariaOrientation === 'vertical' ? /^Arrow(Left|Right)$/ : /^Arrow(Up|Down)$/;
  return across.test(key) && isDpad();
}

/** The last arrow key that has scrolled a box. Most of them only move the focus. */
export const scrolledByArrow = createStore<{ box: Element; press: KeyboardEvent } | undefined>(undefined);
