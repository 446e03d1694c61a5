import * as v from 'valibot';
import type { SessionRow } from '~/core/model/sessionRow';
import { translate } from '~/i18n/runtime';
import { filledText, validItems } from '~/lib/data/fields';
import { storedStore, useStore } from '~/lib/store';
import type { FilterPill } from '~/shell/controls/ListToolsBar';

const accountIds = v.pipe(
  validItems(filledText),
  v.transform((ids): ReadonlySet<string> => new Set(ids)),
);
const nothing: ReadonlySet<string> = new Set();

/** Chat accounts whose chats are hidden everywhere; a user may have several on one network. */
const hiddenAccounts = storedStore('mivora.chat.hiddenAccounts', accountIds, nothing, {
  read: JSON.parse,
  write: (ids) => (ids.size ? JSON.stringify([...ids]) : ''),
});
export const useHiddenAccounts = () => useStore(hiddenAccounts);

export function setAccountHidden(id: string, hidden: boolean): void {
  if (!id || hiddenAccounts.get().has(id) === hidden) return;
  hiddenAccounts.set((ids) => new Set(hidden ? [...ids, id] : [...ids].filter((other) => other !== id)));
}

export const showAllAccounts = () => hiddenAccounts.set((ids) => (ids.size ? nothing : ids));

const networkOf = ({ server, network }: SessionRow) => network?.id && `${server?.base ?? ''}|${network.id}`;

/** For networks with only one account: that account, which owns all their rows even if they don't name it. */
function singleAccounts(rows: SessionRow[]): Map<string, string | undefined> {
  const accounts = new Map<string, string | undefined>();
  for (const row of rows) {
    const key = networkOf(row);
    const account = row.network?.account?.id;
    if (!key || !account) continue;
    accounts.set(key, !accounts.has(key) || accounts.get(key) === account ? account : undefined);
  }
  return accounts;
}

/** Leaves out the chats of hidden accounts. */
export function dropHiddenAccounts(rows: SessionRow[], hidden = hiddenAccounts.get()): SessionRow[] {
  if (!hidden.size) return rows;
  const single = singleAccounts(rows);
  return rows.filter((row) => {
    const account = row.network?.account?.id ?? single.get(networkOf(row) ?? '');
    return !account || !hidden.has(account);
  });
}

/** One account on a network. */
interface RoomAccount {
  id: string;
  label: string;
}

/**
 * The accounts that the rooms belong to. Hidden accounts are included even without rooms, so they can be shown again.
 */
export function accountsOfRooms(rows: SessionRow[], hidden = nothing, t = translate): RoomAccount[] {
  const accounts = new Map<string, RoomAccount>();
  const seen = new Map<string, number>();
  for (const { network } of rows) {
    const id = network?.account?.id;
    if (!id || accounts.has(id)) continue;
    const name = network.name || network.id || '';
    const nth = (seen.get(name) ?? 0) + 1;
    seen.set(name, nth);
    const account = network.account?.name || t('chats.accountNth', { n: nth });
    accounts.set(id, { id, label: [name, account].filter(Boolean).join(' · ') });
  }
  for (const id of hidden) if (!accounts.has(id)) accounts.set(id, { id, label: id });
  return [...accounts.values()];
}

/** Says above a list that accounts are hidden, and shows them again. */
export function hiddenAccountsPill(rows: SessionRow[], hidden: ReadonlySet<string>, t = translate): FilterPill[] {
  if (!hidden.size) return [];
  const account = accountsOfRooms(rows, hidden, t).find(({ id }) => hidden.has(id))?.label;
  const label = hidden.size > 1 ? t('chats.accountsHidden', { n: hidden.size }) : t('chats.accountHidden', { account });
  return [{ key: 'accounts', label, clear: showAllAccounts }];
}
