import { useEffect } from 'react';
import { setNativeHeader } from '~/core/native/surfaces/header';
import { usePendingTitle } from '~/core/sessions/rows/overrides';
import { settleChanges } from '~/core/sessions/rows/rowChanges';

/** A thread's title: one the user has just set, else its stream's (`own`), else the first known of the others. */
export function useThreadTitle(session: string, own: string, others: (string | undefined)[], isPage = true): string {
  const title = usePendingTitle(session, own || others.find(Boolean) || session.slice(0, 8));
  useEffect(() => {
    if (own) settleChanges({ session, title: own }, Number.POSITIVE_INFINITY, 'title');
  }, [session, own]);
  useEffect(() => {
    if (own && isPage) setNativeHeader(title);
  }, [own, title, isPage]);
  return title;
}
