import type { NetworkCaps } from '~/core/phone/companion/networkCaps';
import type { Translate } from '~/i18n/runtime';
import type { ChatMenuItem } from '~/shell/nav/menu/ChatMenuGrid';
import { ActionKey } from './ActionKey';
import { actionGroupHeadings, actionGroupOrder } from './menuGroups';
import type { ActionItem } from './menuItemFor';

interface EntryOptions {
  t: Translate;
  /** Shows what a share mark means. */
  note: (text: string) => void;
  shares?: NetworkCaps | null;
  /** Closes the menu; called before the item's pick. */
  close?: () => void;
  /** Leaves the group's heading out. */
  flat?: boolean;
}

/** Gives a menu item its key and its place in the grid. */
export function menuEntry(item: ActionItem, { t, note, shares, close, flat }: EntryOptions): ChatMenuItem {
  const [group, order] = actionGroupOrder(item.key);
  const heading = flat ? undefined : actionGroupHeadings[group];
  const node = <ActionKey item={item} shares={shares} note={note} close={close} />;
  return { key: item.key, group, order, sub: heading && t(heading), node };
}
