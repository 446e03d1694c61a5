import { useState } from 'react';
import {
  type PickEntry,
  type PickView,
  pickConversations,
  pickEntryOf,
  readPickView,
} from '~/core/sessions/drafts/picker';
import type { SessionRow } from '~/core/sessions/rows/sessionRow';
import { useSessions } from '~/core/sessions/sessions';
import { formatItems, useTranslate } from '~/i18n/runtime';
import { whyMissing } from '~/sessions/chats/whyMissing';

const pageSize = 40;

/** What a picker of conversations shows and how it is narrowed. All of any age can be found; the first ones show at once. */
export function usePickList(isOffered: (row: SessionRow) => boolean) {
  const t = useTranslate();
  const { sessions, missing, loading, error, reload } = useSessions(true);
  const [view, setView] = useState<PickView>(readPickView);
  const [query, setQuery] = useState('');
  const [most, setMost] = useState(pageSize);
  const offered = sessions.filter(isOffered).map(pickEntryOf);
  const found = pickConversations(offered, view, query, Number.POSITIVE_INFINITY);
  const shown: PickEntry[] = found.slice(0, most);
  const isSearching = !shown.length && (loading || missing.some(({ isAwaited }) => isAwaited));
  const away = shown.length ? [] : missing.filter(({ isAwaited }) => !isAwaited);
  const why = error || formatItems(away.map((server) => whyMissing(t, server)));
  return {
    shown,
    /** There is something to pick, though not with these words and filters. */
    isNarrowed: offered.length > 0,
    /** Shows the next ones; absent when all are there. */
    showMore: found.length > most ? () => setMost(most + pageSize) : undefined,
    load: {
      data: isSearching ? undefined : shown,
      error: why ? new Error(why) : undefined,
      loading: loading || isSearching,
      reload,
    },
    /** The props of `ThreadPickBar`. */
    bar: { view, setView, query, setQuery },
  };
}
