import { inServerTime } from '~/core/net/routing/serverClock';
import { targetsStore } from '~/core/sessions/cachedLists';
import { lastMessageAt } from '~/core/sessions/rows/rowKinds';
import { viewedAt } from '~/core/sessions/seen/marks';
import { unsentChanges } from '~/core/sessions/sends/sends';
import { draftKeys, hasDraft } from './drafts';
import { syncDraft } from './serverDraft';

/**
 * Compares drafts with their servers' when a list shows that the user has written in the thread since it was open here: they
 * may have sent the draft from another device. Returns an unsubscribe function.
 */
export function startDraftChecks(): () => void {
  const checkedUntil = new Map<string, number>();
  const check = () => {
    const drafts = new Set(draftKeys());
    for (const row of targetsStore.get()?.sessions ?? []) {
      const { session, you_at: wroteAt = lastMessageAt(row) } = row;
      if (!drafts.has(session) || !hasDraft(session)) continue;
      if (wroteAt <= (checkedUntil.get(session) ?? inServerTime(session, (viewedAt(session) ?? 0) / 1_000))) continue;
      checkedUntil.set(session, wroteAt);
      void syncDraft(session).then(() => unsentChanges.set({}));
    }
  };
  check();
  return targetsStore.subscribe(check);
}
