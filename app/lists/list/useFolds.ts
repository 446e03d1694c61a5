import { useState } from 'react';
import { toggled } from '~/lib/data/lists';
import { useStore } from '~/lib/store';
import type { FoldedSection } from '~/sessions/chats/arrangeList';
import { closedGroups } from '~/sessions/chats/listItems';

const foldedSections: FoldedSection[] = ['mail', 'archived'];
const untouched = { closedHeads: [] as string[], flipped: [] as FoldedSection[] };

/**
 * What is folded in a list. A search opens what hides its hits; what the user folds then stays so for these words only.
 * `onlyFolded`: all that the words find is in the folded sections.
 */
export function useFolds(query: string, onlyFolded: boolean) {
  const words = query.trim();
  const closedHeads = useStore(closedGroups);
  const [openSections, setOpenSections] = useState<FoldedSection[]>([]);
  const [search, setSearch] = useState({ ...untouched, words });
  if (!words) {
    return {
      closedHeads,
      openSections,
      toggleHead: (key: string) => closedGroups.set((closed) => toggled(closed, key)),
      toggleSection: (name: FoldedSection) => setOpenSections(toggled(openSections, name)),
    };
  }
  const own = search.words === words ? search : untouched;
  const atFirst = onlyFolded ? foldedSections : openSections;
  return {
    closedHeads: own.closedHeads,
    openSections: own.flipped.reduce((open, name) => toggled(open, name), atFirst),
    toggleHead: (key: string) => setSearch({ ...own, words, closedHeads: toggled(own.closedHeads, key) }),
    toggleSection: (name: FoldedSection) => setSearch({ ...own, words, flipped: toggled(own.flipped, name) }),
  };
}

export type Folds = ReturnType<typeof useFolds>;
