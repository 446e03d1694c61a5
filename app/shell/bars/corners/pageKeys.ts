import { createStore } from '~/lib/store';
import { findAroundMessages, pageSelector } from '~/shell/pageSelectors';

/** Which of the hidden header's keys the corners must offer. */
export const pageKeys = createStore({ menu: false, tags: false });

/** The page's own menu key, which the one in the corner presses. */
export const pageMenuKey = () => findAroundMessages(pageSelector.menuKey)[0];

export function findPageKeys(): void {
  const menu = pageMenuKey() !== undefined;
  const tags = findAroundMessages(pageSelector.pageWithTags).length > 0;
  pageKeys.set((now) => (now.menu === menu && now.tags === tags ? now : { menu, tags }));
}
