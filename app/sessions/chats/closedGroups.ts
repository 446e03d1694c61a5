import * as v from 'valibot';
import { validItems } from '~/lib/data/schema';
import { storedStore } from '~/lib/store';
import type { ListItem } from './listItems';

/** The headings of the list of threads that the user has closed. */
export const closedGroups = storedStore('mivora.chat.threadGroupsClosed', validItems(v.string()), []);

/** The storage key of a closed project group, distinct from a project of the same name. */
export const closedGroupKey = (group: string) => `group:${group}`;

/** Removes the items under closed headings. */
export function hideClosedGroups(items: ListItem[], closed: ReadonlySet<string>): ListItem[] {
  let isGroupClosed = false;
  let areRowsHidden = false;
  return items.filter((item) => {
    if (item.kind === 'row') return !areRowsHidden;
    if (item.kind === 'group') {
      isGroupClosed = closed.has(closedGroupKey(item.name));
      areRowsHidden = isGroupClosed;
      return true;
    }
    if (item.group === undefined) isGroupClosed = false;
    areRowsHidden = isGroupClosed || closed.has(item.name);
    return !isGroupClosed;
  });
}
