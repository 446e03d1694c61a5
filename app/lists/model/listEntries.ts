import type { StateMap } from '~/core/sessions/states/states';
import { hideClosedGroups } from '~/sessions/chats/closedGroups';
import type { ListItem } from '~/sessions/chats/listItems';
import { type ArrangedList, orderByState } from './arrangeList';
import type { ListView } from './listView';

/** The sections that stand under a heading of their own, closed at first. */
export type FoldedSection = 'mail' | 'archived';

/** One line of the list on screen. */
export type ListEntry = ListItem | { kind: 'section'; name: FoldedSection; count: number };

interface Folds {
  openSections: FoldedSection[];
  closedHeads: string[];
}

/** The lines of a list from top to bottom: agent mail, the main rows, and the archived ones. */
export function listEntries(list: ArrangedList, view: ListView, states: StateMap, folds: Folds): ListEntry[] {
  const closed = new Set(folds.closedHeads);
  function shown(items: ListItem[]): ListItem[] {
    const ordered = orderByState(items, view, states, list.unread);
    return closed.size ? hideClosedGroups(ordered, closed) : ordered;
  }
  function folded(name: FoldedSection): ListEntry[] {
    const { items, count } = list[name];
    if (!count) return [];
    return [{ kind: 'section', name, count }, ...(folds.openSections.includes(name) ? shown(items()) : [])];
  }
  return folded('mail').concat(shown(list.main.items()), folded('archived'));
}
