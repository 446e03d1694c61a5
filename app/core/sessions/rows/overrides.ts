import { liveReaders, useStore } from '~/lib/store';
import { changedFields, fieldOf, rowChanges } from './rowChanges';
import type { Issue, SessionRow } from './sessionRow';

// The fields of a row as they stand on this device. `listed` is what a list said of them. The rows of the row store have
// these changes already.

export const isArchived = (session: string, listed?: boolean) => fieldOf(session, 'archived', listed) === true;
export const isSealed = (session: string, listed?: boolean) => fieldOf(session, 'sealed', listed) === true;
export const effectiveProject = (session: string, listed?: string | null) =>
  fieldOf(session, 'project', listed ?? undefined) || undefined;

/** Whether this device has ended the session’s run, and no list calls it live again. */
export const isEndedHere = (session: string) => fieldOf(session, 'live', undefined) === false;

export const issueOf = (session: string, listed?: Issue | null): Issue | undefined =>
  fieldOf(session, 'issue', listed) ?? undefined;
export const hasIssue = ({ session, issue }: SessionRow) => issueOf(session, issue) !== undefined;

const readers = liveReaders({ isArchived, isSealed, isEndedHere, effectiveProject, issueOf }, rowChanges);

/** These readers for components, which re-render when a row is changed here. */
export const useOverrides = () => useStore(readers);

/** The title that the user has just given a conversation, if the lists may still lack it. */
export const pendingTitle = (session: string | null | undefined): string | undefined =>
  changedFields(session ?? '').title;

/** `pendingTitle` for components, with a fallback. */
export const usePendingTitle = (session: string | null | undefined, fallback: string): string =>
  useStore(rowChanges, () => pendingTitle(session)) ?? fallback;
