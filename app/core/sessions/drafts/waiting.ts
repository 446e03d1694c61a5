import { randomUuid } from '~/lib/data/randomUuid';
import { derivedStore, type ReadableStore, useStore } from '~/lib/store';
import { type BesideBox, besideStore, draftStore, type Edit, readDraft } from './drafts';

/** An edit that was begun, or words that something else has taken the place of. They stand beside the box. */
export type Waiting = { id: string; text: string } & ({ edit: Edit } | { beside: BesideBox });

/** What a file or a dictated word belongs to that is still on its way: an edit, a branch, or the words of a draft. */
export const purposeOfEdit = ({ target }: Edit) => `${target.edit ? 'edit' : target.branch} ${target.id}`;

/**
 * Keeps words beside a box, and returns their id. Without words it still keeps the place for a file that was being chosen
 * for them, and that doesn't show before it has come.
 */
export function keepBeside(key: string, words: Omit<BesideBox, 'id'>): string {
  const id = randomUuid();
  const isNeeded = ({ text }: BesideBox) => text.trim() || words.text.trim();
  besideStore(key).set((all) => [...all.filter(isNeeded), { ...words, id }]);
  return id;
}

export const waitingOf = (key: string): Waiting[] => [
  ...(readDraft(key).laterEdits ?? []).map((edit) => ({ id: purposeOfEdit(edit), text: edit.text, edit })),
  ...besideStore(key)
    .get()
    .filter(({ text }) => text.trim())
    .map((beside) => ({ id: beside.id, text: beside.text, beside })),
];

const nothing: Waiting[] = [];
const waitingStores = new Map<string, ReadableStore<Waiting[]>>();

function waitingStore(key: string): ReadableStore<Waiting[]> {
  const known = waitingStores.get(key);
  if (known) return known;
  const store = derivedStore([draftStore(key), besideStore(key)], () => {
    const waiting = waitingOf(key);
    return waiting.length ? waiting : nothing;
  });
  waitingStores.set(key, store);
  return store;
}

/** What waits beside a box, for components. */
export const useWaiting = (key: string) => useStore(waitingStore(key));
