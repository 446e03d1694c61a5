import { formatDate } from '~/i18n/runtime';
import { createStore, derivedStore, liveReaders, useStore } from '~/lib/store';
import { localOverrides } from './localOverrides';
import type { Issue, SessionRow } from './sessionRow';

/** A run that this device ended may still be listed as live for a while. */
const endingMs = 30_000;

const archived = localOverrides<boolean>();
const sealed = localOverrides<boolean>();
const projects = localOverrides<string | undefined>();
const ended = localOverrides<true>();

/**
 * Optimistically sets a session's archived flag. Returns the value to pass to `restoreArchivedOverride` if the server
 * refuses.
 */
export const setArchivedOverride = archived.set;
export const restoreArchivedOverride = archived.put;
export const clearArchivedOverride = (session: string) => void archived.put(session, undefined);

export const setSealedOverride = (session: string, value: boolean) => void sealed.set(session, value);
export const setProjectOverride = (session: string, project?: string | null) =>
  void projects.set(session, project || undefined);

/** Despite its name, marks a session as *ended* on this device: no list shows it as live until the servers catch up. */
export const markLocalLive = (session: string) => void ended.set(session, true);
export const clearLocalLive = (session: string) => void ended.put(session, undefined);

/** Despite its name, true for a session that was *ended* on this device. */
export const isLocalLive = (session: string) => ended.get(session) !== undefined;

export const isArchived = (session: string, listed?: boolean) => (archived.get(session)?.value ?? listed) === true;
export const isSealed = (session: string, listed?: boolean) => (sealed.get(session)?.value ?? listed) === true;

export function effectiveProject(session: string, listed?: string | null): string | undefined {
  const local = projects.get(session);
  return local ? local.value : listed || undefined;
}

/** Drops what a list that has just been fetched agrees with. */
export function reconcileOverrides(rows: SessionRow[]): void {
  archived.settle(rows, (row, { value }) => value === Boolean(row.archived));
  sealed.settle(rows, (row, { value }) => value === Boolean(row.sealed));
  projects.settle(rows, (row, { value }) => value === (row.project || undefined));
  ended.settle(rows, ({ live }, { at }) => Boolean(live) && Date.now() - at > endingMs);
}

/** A token that changes whenever an override does. */
export const overridesVersion = derivedStore([archived.store, sealed.store, projects.store, ended.store]);

const issues = createStore<ReadonlyMap<string, Issue | null>>(new Map());

/** Shows a session's issue as it was set on this device, or none, for as long as the page lives. */
export const setIssueOverride = (session: string, issue?: Issue | null) =>
  issues.set((now) => new Map(now).set(session, issue ?? null));

export const issueOf = (session: string, listed?: Issue | null): Issue | undefined =>
  (issues.get().has(session) ? issues.get().get(session) : listed) ?? undefined;

export const hasIssue = ({ session, issue }: SessionRow) => issueOf(session, issue) !== undefined;

/** The day on which an issue was done; empty while it is not. */
export const issueDoneDate = ({ done }: Issue) =>
  done ? formatDate(done * 1_000, { day: 'numeric', month: 'short' }) : '';

/** Changes whenever an issue was set. */
export const issueOverrides = issues;

const readers = liveReaders(
  { isArchived, isSealed, isLocalLive, effectiveProject, issueOf, hasIssue },
  overridesVersion,
  issues,
);

/** The override readers for components, which re-render when an override changes. */
export const useOverrides = () => useStore(readers);
