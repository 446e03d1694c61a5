import { useState } from 'react';
import type { SessionRow } from '~/core/model/sessionRow';
import {
  type PickEntry,
  type PickView,
  pickConversations,
  pickEntryOf,
  readPickView,
} from '~/core/sessions/drafts/picker';
import { useTranslate } from '~/i18n/runtime';
import { dotted } from '~/lib/text';
import { pickKinds, pickShows } from './ThreadPickBar';
import { useOffered } from './useOffered';

const pageSize = 40;

/** What a picker of conversations shows and how it is narrowed. With a server, only those that it has are offered. */
export function usePickList(isOffered: (row: SessionRow) => boolean, server?: string) {
  const t = useTranslate();
  const { rows, where, loadOf } = useOffered(isOffered, server);
  const [view, setView] = useState<PickView>(readPickView);
  const [query, setQuery] = useState('');
  const [most, setMost] = useState(pageSize);
  const found = pickConversations(rows.map(pickEntryOf), view, query);
  const shown: PickEntry[] = found.slice(0, most);
  return {
    shown,
    /** There may be something to pick without these words and filters. */
    isNarrowed: rows.length > 0 || query.trim() !== '',
    /** What narrows it beside the words. */
    filter: dotted(
      view.kind !== 'all' && t(pickKinds[view.kind]),
      view.show !== 'all' && t(pickShows[view.show]),
      where,
    ),
    /** Shows the next ones; absent when all are there. */
    showMore: found.length > most ? () => setMost(most + pageSize) : undefined,
    load: loadOf(shown),
    /** The props of `ThreadPickBar`. */
    bar: { view, setView, query, setQuery },
  };
}
