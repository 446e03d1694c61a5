import * as v from 'valibot';
import { isLocalChat } from '~/core/model/ids';
import { validEntries } from '~/lib/data/fields';
import { storedStore } from '~/lib/store';

export const ledgerFields = ['muted', 'pinned', 'archived', 'marked_unread'] as const;
export type LedgerField = (typeof ledgerFields)[number];

const times = v.fallback(v.partial(v.object(v.entriesFromList(ledgerFields, v.number()))), {});
export type ChangeTimes = v.InferOutput<typeof times>;

/** By chat: when each of its marks was last changed, in ms. The newest change wins, wherever it was made. */
const ledger = storedStore<Record<string, ChangeTimes>>('mivora.phoneBridges.changed', validEntries(times), {});

export const changeLedger = ledger.get;

/** Records a change of a chat's mark. A late echo of an older change is ignored. */
export function noteChange(chat: string, field: LedgerField, at: number): void {
  if (!isLocalChat(chat) || !Number.isFinite(at)) return;
  const known = ledger.get()[chat] ?? {};
  const time = Math.floor(at);
  if (time > (known[field] ?? Number.NEGATIVE_INFINITY)) {
    ledger.set((all) => ({ ...all, [chat]: { ...known, [field]: time } }));
  }
}
