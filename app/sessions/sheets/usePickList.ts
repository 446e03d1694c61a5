import { useState } from 'react';
import { isSameServer } from '~/core/net/routing/byServer';
import { serverOf } from '~/core/net/routing/threadServers';
import { useServersInUse } from '~/core/pairing/pairingHooks';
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
import { dotted } from '~/lib/text';
import { whyMissing } from '~/sessions/chats/whyMissing';
import { pickKinds, pickShows } from './ThreadPickBar';

const pageSize = 40;

/**
 * What a picker of conversations shows and how it is narrowed. All of any age can be found; the first ones show at once. With
 * a server, only those that it has are offered.
 */
export function usePickList(isOffered: (row: SessionRow) => boolean, server?: string) {
  const t = useTranslate();
  const { sessions, loading, error, reload, ...list } = useSessions(true);
  const [view, setView] = useState<PickView>(readPickView);
  const [query, setQuery] = useState('');
  const [most, setMost] = useState(pageSize);
  const servers = useServersInUse();
  const isAsked = ({ base }: { base: string }) => server === undefined || isSameServer(base, server);
  const missing = list.missing.filter(isAsked);
  const offered = sessions.filter((row) => isOffered(row) && isAsked({ base: serverOf(row.session) })).map(pickEntryOf);
  const found = pickConversations(offered, view, query, Number.POSITIVE_INFINITY);
  const shown: PickEntry[] = found.slice(0, most);
  const isSearching = !shown.length && (loading || missing.some(({ isAwaited }) => isAwaited));
  const away = shown.length ? [] : missing.filter(({ isAwaited }) => !isAwaited);
  const filters = [
    view.kind !== 'all' && t(pickKinds[view.kind]),
    view.show !== 'all' && t(pickShows[view.show]),
    server !== undefined && servers.length > 1 && servers.find(isAsked)?.name,
  ];
  const why = error || formatItems(away.map((server) => whyMissing(t, server)));
  return {
    shown,
    /** There may be something to pick without these words and filters. */
    isNarrowed: offered.length > 0 || query.trim() !== '',
    /** What narrows it beside the words. */
    filter: dotted(...filters),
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
