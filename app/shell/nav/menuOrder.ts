import * as v from 'valibot';
import { useFeature } from '~/core/net/features/featureHooks';
import { storedStore, useStore } from '~/lib/store';
import { hasScreen } from './hasScreen';
import { type MenuSection, menuSectionIds, type Section, sectionPaths } from './sections';

const isMenuSection = (id: string): id is MenuSection => menuSectionIds.some((known) => known === id);

/** Completes a stored order: each missing section goes after the one that precedes it by default. */
function completeOrder(ids: string[]): readonly MenuSection[] {
  const order = [...new Set(ids)].filter(isMenuSection);
  for (const [at, id] of menuSectionIds.entries()) {
    if (order.includes(id)) continue;
    const before = menuSectionIds[at - 1];
    order.splice(before ? order.indexOf(before) + 1 : 0, 0, id);
  }
  return order;
}

/** The sections of the menu in the user's order. */
export const menuOrder = storedStore<readonly MenuSection[]>(
  'mivora.chat.menuOrder',
  v.pipe(v.array(v.string()), v.transform(completeOrder)),
  menuSectionIds,
  { read: (text) => text.split(','), write: (ids) => ids.join(',') },
);

export const useMenuOrder = () => useStore(menuOrder);
export const saveMenuOrder = (next: readonly MenuSection[] = menuSectionIds) => menuOrder.set(next);

/** Moves a section up (-1) or down (1) among those that show; the hidden ones keep their places. */
export function moveMenuSection(
  sections: readonly MenuSection[],
  visible: readonly MenuSection[],
  id: MenuSection,
  step: number,
): readonly MenuSection[] {
  const shown = sections.filter((section) => visible.includes(section));
  const at = shown.indexOf(id);
  const other = at < 0 ? undefined : shown[at + step];
  if (!other) return sections;
  const swapped: Partial<Record<MenuSection, MenuSection>> = { [id]: other, [other]: id };
  return sections.map((section) => swapped[section] ?? section);
}

const shownOnlyWhenCurrent: readonly (Section | undefined)[] = ['threads', 'messages', 'search'];

/** The sections that the menu lists, in the user's order: those that the servers offer, and the one shown now. */
export function useShownSections(current?: Section): Section[] {
  const order = useMenuOrder();
  const offered = {
    home: true,
    chats: true,
    people: useFeature('contacts'),
    mail: useFeature('mail'),
    map: useFeature('map'),
    media: useFeature('music'),
    organiser: useFeature('org'),
  };
  const guest = current && shownOnlyWhenCurrent.includes(current) ? [current] : [];
  return order
    .filter((section) => (offered[section] || section === current) && hasScreen(sectionPaths[section]))
    .flatMap((section): Section[] => (section === 'chats' ? [section, ...guest] : [section]));
}
