/*
 * Turns the rows of the message list into list items in the chosen order. The rows are put newest
 * first before anything else, and each sort works on from there. Only "service" gives groups under
 * heads; an unknown sort falls back to the recent order.
 */
import { rowNetworkName } from '~/core/sessions/rowKinds';
import type { SessionRow } from '~/core/sessions/sessionRow';
import { formatLocale } from '~/i18n/runtime';
import { groupBy, highestFirst } from '~/lib/data/lists';
import { asItems, type ListItem, underHead } from '~/sessions/chats/listItems';
import { roomTime } from '~/sessions/chats/people';

/** The list of messages in the order that the user chose: recent, unread, name or service. */
export function sortRooms(
  rows: SessionRow[],
  sort: string,
  titleOf: (row: SessionRow) => string,
  isUnread: (row: SessionRow) => boolean,
): ListItem[] {
  const newest = highestFirst(rows, roomTime);
  if (sort === 'service') return [...groupBy(newest, rowNetworkName)].flatMap(([name, own]) => underHead(name, own));
  if (sort === 'unread') return asItems(highestFirst(newest, (row) => Number(isUnread(row))));
  if (sort !== 'name') return asItems(newest);
  // Base sensitivity ignores case and accents, so "Eva" and "éva" tie in most languages; the
  // stable sort then leaves the newer one first.
  const { compare } = new Intl.Collator(formatLocale(), { sensitivity: 'base' });
  return asItems(newest.sort((one, other) => compare(titleOf(one), titleOf(other))));
}
