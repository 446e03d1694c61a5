import { createStore } from '~/lib/store';
import { pageSelector } from '~/shell/pageSelectors';

/** Which of the hidden header's keys the corners must offer. */
export const pageKeys = createStore({ menu: false, tags: false });

/** The page's own menu key, which the one in the corner presses. */
export const pageMenuKey = () => document.querySelector<HTMLElement>(pageSelector.menuKey);

export function findPageKeys(): void {
  const menu = pageMenuKey() !== null;
  const tags = document.querySelector(pageSelector.pageWithTags) !== null;
  pageKeys.set((now) => (now.menu === menu && now.tags === tags ? now : { menu, tags }));
}
