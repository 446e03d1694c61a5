import { createStore, useStore } from '~/lib/store';

const pendingMs = 10 * 60_000;

interface PendingTitle {
  title: string;
  /** When it was given, in milliseconds. */
  at: number;
}

/** The titles that the user has just given and that the server's lists do not carry yet. */
const titles = createStore<ReadonlyMap<string, PendingTitle>>(new Map());

const without = (sessions: string[]) =>
  titles.set((pending) => {
    const gone = sessions.filter((session) => pending.has(session));
    return gone.length ? new Map([...pending].filter(([session]) => !gone.includes(session))) : pending;
  });

/** Shows a new title everywhere at once. */
export const setPendingTitle = (session: string, title: string): void =>
  titles.set((pending) => new Map(pending).set(session, { title, at: Date.now() }));

export const clearPendingTitle = (session: string): void => without([session]);

/** Lets go of the titles that a list now carries. */
export const settlePendingTitles = (rows: { session: string; title?: string }[]): void =>
  without(
    rows.filter(({ session, title }) => titles.get().get(session)?.title === title).map(({ session }) => session),
  );

/** The title that the user gave a conversation in the last ten minutes, if the lists still lack it. */
export function pendingTitle(session: string | null | undefined): string | undefined {
  const pending = session ? titles.get().get(session) : undefined;
  return pending && Date.now() - pending.at <= pendingMs ? pending.title : undefined;
}

/** The same for a component, else the title that it knows. */
export const usePendingTitle = (session: string | null | undefined, fallback: string): string =>
  useStore(titles, () => pendingTitle(session)) ?? fallback;
