import { createStore, useStore } from '~/lib/store';
import { localOverrides } from './localOverrides';

const version = createStore(0);
const changed = () => version.set((now) => now + 1);

/** The titles that the user has just given and that the server's lists do not carry yet. */
const titles = localOverrides<string>(changed);

/** Shows a new title everywhere at once. */
export const setPendingTitle = (session: string, title: string) => void titles.set(session, title);
export const clearPendingTitle = (session: string) => void titles.put(session, undefined);

/** Lets go of the titles that a list now carries. */
export function settlePendingTitles(rows: { session: string; title?: string }[]): void {
  if (titles.settle(rows, ({ title }, { value }) => value === title)) changed();
}

/** The title that the user gave a conversation in the last ten minutes, if the lists still lack it. */
export const pendingTitle = (session: string | null | undefined): string | undefined =>
  titles.get(session ?? '')?.value;

/** The same for a component, else the title that it knows. */
export const usePendingTitle = (session: string | null | undefined, fallback: string): string =>
  useStore(version, () => pendingTitle(session)) ?? fallback;
