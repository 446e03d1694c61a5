import { useEffect } from 'react';
import { setNativeHeader } from '~/core/native/surfaces/header';
import { settlePendingTitles, usePendingTitle } from '~/core/sessions/titles';

/**
 * What a thread is called: as the user has just named it, else as the thread itself says, else by the first of the other
 * titles that is known.
 */
export function useThreadTitle(session: string, own: string, others: (string | undefined)[]): string {
  const title = usePendingTitle(session, own || others.find(Boolean) || session.slice(0, 8));
  useEffect(() => {
    if (own) settlePendingTitles([{ session, title: own }]);
  }, [session, own]);
  useEffect(() => {
    if (own) setNativeHeader(title);
  }, [own, title]);
  return title;
}
