import { useStore } from '~/lib/store';
import { changedFields, rowChanges } from './rowChanges';

/** The title that the user has just given a conversation, if the lists may still lack it. */
export const pendingTitle = (session: string | null | undefined): string | undefined =>
  changedFields(session ?? '').title;

/** `pendingTitle` for components, with a fallback. */
export const usePendingTitle = (session: string | null | undefined, fallback: string): string =>
  useStore(rowChanges, () => pendingTitle(session)) ?? fallback;
