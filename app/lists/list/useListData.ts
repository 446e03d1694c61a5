import { phoneBridgesBase } from '~/core/net/request';
import { useServersInUse } from '~/core/pairing/pairingHooks';
import { useCurrentServerBase } from '~/core/pairing/pairings';
import { isRoom } from '~/core/sessions/rowKinds';
import { useSessions } from '~/core/sessions/sessions';
import { useTranslate } from '~/i18n/runtime';
import { useStore } from '~/lib/store';
import { type ListMode, listSettings } from '~/lists/model/listView';
import { newChatTarget } from '~/lists/model/newChatTarget';
import { chosenServer } from '~/lists/model/serverChoice';
import { dropHiddenAccounts, useHiddenAccounts } from '~/sessions/chats/accounts';

/** What one of the three lists is made of: its stored view, and the conversations of all servers. */
export function useListData(mode: ListMode) {
  const t = useTranslate();
  const view = useStore(listSettings[mode].view);
  const { sessions, places, spaces, projectMail, error, loading, stale, reload } = useSessions(view.older);
  const hidden = useHiddenAccounts();
  const paired = useServersInUse();
  const currentServer = useCurrentServerBase();

  const allRows = mode === 'messages' ? sessions.filter(isRoom) : sessions;
  const rows = mode === 'threads' ? allRows : dropHiddenAccounts(allRows, hidden);
  const offersPhone =
    mode === 'chats' && view.kind === 'people' && sessions.some((row) => row.server?.base === phoneBridgesBase);
  const phone = { base: phoneBridgesBase, name: t('messages.onThisPhone'), current: true };
  const servers = offersPhone ? [...paired, phone] : paired;
  const server = chosenServer(servers, view.server);

  return {
    view,
    /** The conversations of every kind, which is more than the list of messages shows. */
    sessions,
    /** The list's rows before any filter. */
    allRows,
    /** The same without those of hidden accounts. */
    rows,
    servers,
    /** The chosen server, if it is one of those on offer. */
    server,
    spaces,
    projectMail,
    newChat: newChatTarget({ ...view, server }, { sessions, places, spaces }, currentServer),
    error,
    loading,
    stale,
    reload,
  };
}

export type ListData = ReturnType<typeof useListData>;
