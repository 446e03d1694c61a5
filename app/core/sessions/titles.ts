import { useStore } from '~/lib/store';
import { localOverrides } from './localOverrides';

/** The titles that the user has just given and that the server's lists do not carry yet. */
const titles = localOverrides<string>();

/** Changes whenever a pending title does. */
export const pendingTitles = titles.store;

/** Shows a new title everywhere at once. */
export const setPendingTitle = (session: string, title: string) => void titles.set(session, title);
export const clearPendingTitle = (session: string) => void titles.put(session, undefined);

/** Drops the pending titles that a list now includes. */
export function settlePendingTitles(rows: { session: string; title?: string }[]): void {
  titles.settle(rows, ({ title }, { value }) => value === title);
}

/** The title that the user gave a conversation in the last ten minutes, if the lists still lack it. */
export const pendingTitle = (session: string | null | undefined): string | undefined =>
  titles.get(session ?? '')?.value;

/** `pendingTitle` for components, with a fallback. */
export const usePendingTitle = (session: string | null | undefined, fallback: string): string =>
  useStore(titles.store, () => pendingTitle(session)) ?? fallback;
