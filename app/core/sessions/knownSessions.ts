import { cachedTarget, cachedTargets, listsForgotten } from '~/core/cache/lists';
import { sameJson } from '~/lib/data/records';
import { createStore, useStore } from '~/lib/store';
import { speechLevelOf } from './rowKinds';
import { patchRow, type SessionRow } from './sessionRow';

/** Every session that a list of this page has shown, as it was last listed. */
const known = new Map<string, SessionRow>();
const changes = createStore(0);
const changed = () => changes.set((times) => times + 1);

listsForgotten.subscribe(() => {
  known.clear();
  changed();
});

/** Takes the rows of a list in. One that is as it was stays the same object, so that its place is not drawn again. */
export function keepRows(rows: SessionRow[]): SessionRow[] {
  const kept = rows.map((row) => {
    const before = known.get(row.session);
    if (before && sameJson(before, row)) return before;
    known.set(row.session, row);
    return row;
  });
  changed();
  return kept;
}

/** The rows of a list as they are known by now; the same list when none has changed since. */
export function renewRows(rows: SessionRow[]): SessionRow[] {
  const renewed = rows.map((row) => known.get(row.session) ?? row);
  return renewed.every((row, at) => row === rows[at]) ? rows : renewed;
}

/** Tells whenever something known of a session may have changed. */
export const followKnownSessions = changes.subscribe;

/** All sessions that the page knows of. */
export function knownSessions(): SessionRow[] {
  const listed = cachedTargets()?.sessions ?? [];
  return [...new Map([...listed.map((row) => [row.session, row] as const), ...known]).values()];
}

/** What is known of a session. */
export const knownSession = (session: string) => known.get(session) ?? cachedTarget(session);

/** The same for a component, which is drawn again when this session changes and no other. */
export const useKnownSession = (session: string) => useStore(changes, () => knownSession(session));

export const sessionTitle = (session: string) => known.get(session)?.title || cachedTarget(session)?.title || '';
export const sessionLive = (session: string) => knownSession(session)?.live ?? false;
export const sessionProject = (session: string) => knownSession(session)?.project;
export const sessionArchived = (session: string) => knownSession(session)?.archived ?? false;
export const sessionSealed = (session: string) => knownSession(session)?.sealed ?? false;
export const sessionSpeechFallback = (session: string) => knownSession(session)?.speech_fallback ?? '';

/** How much of a session is read aloud. */
export const sessionSpeechLevel = (session: string) => speechLevelOf(knownSession(session));

/** Whether that was chosen for this session alone. */
export const sessionSpeechOwn = (session: string) => knownSession(session)?.speech_own ?? false;

/** Changes what is known of a session, where anything is. An undefined value takes its field away. */
export function patchCachedSession(session: string, fields: Partial<SessionRow>): void {
  const row = known.get(session);
  if (row) known.set(session, patchRow(row, fields));
  changed();
}

export const renameCachedSession = (session: string, title: string) =>
  patchCachedSession(session, { title, title_whole: undefined });
