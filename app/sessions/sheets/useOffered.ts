import type { SessionRow } from '~/core/model/sessionRow';
import { isSameServer } from '~/core/net/routing/byServer';
import { serverOf } from '~/core/net/routing/threadServers';
import { useServersInUse } from '~/core/servers/pairingHooks';
import { useSessions } from '~/core/sessions/sessions';
import { formatItems, useTranslate } from '~/i18n/runtime';
import { whyMissing } from '~/shell/controls/servers/whyMissing';

/**
 * The conversations of any age that the user can pick one from; the newer ones are there at once. With a server, only those
 * that it has are offered.
 */
export function useOffered(isOffered: (row: SessionRow) => boolean, server?: string) {
  const t = useTranslate();
  const { sessions, loading, error, reload, ...list } = useSessions(true);
  const servers = useServersInUse();
  const isAsked = ({ base }: { base: string }) => server === undefined || isSameServer(base, server);
  const missing = list.missing.filter(isAsked);
  return {
    rows: sessions.filter((row) => isOffered(row) && isAsked({ base: serverOf(row.session) })),
    /** The name of the only server that is asked, if there are others. */
    where: server !== undefined && servers.length > 1 && servers.find(isAsked)?.name,
    /** What `LoadState` says of the rows that show. */
    loadOf<T>(shown: T[]) {
      const isSearching = !shown.length && (loading || missing.some(({ isAwaited }) => isAwaited));
      const away = shown.length ? [] : missing.filter(({ isAwaited }) => !isAwaited);
      const why = error || formatItems(away.map((one) => whyMissing(t, one)));
      return {
        data: isSearching ? undefined : shown,
        error: why ? new Error(why) : undefined,
        loading: loading || isSearching,
        reload,
      };
    },
  };
}
