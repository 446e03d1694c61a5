import { createStore } from '~/lib/store';

/** Which keys of the page the corners stand in for while its header is hidden. */
export const pageKeys = createStore({ menu: false, tags: false });

/** The page's own menu key, which the one in the corner presses. */
export const pageMenuKey = () => document.querySelector<HTMLElement>('.page > header.bar .menu-anchor > button');

export function findPageKeys(): void {
  const menu = pageMenuKey() !== null;
  const tags = document.querySelector('.page[data-tags]') !== null;
  pageKeys.set((now) => (now.menu === menu && now.tags === tags ? now : { menu, tags }));
}
