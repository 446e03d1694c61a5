import { useEffect, useMemo, useState } from 'react';
import { useLocation, useNavigate } from 'react-router';
import * as v from 'valibot';
import { usePageServer } from '~/core/net/pageServer';
import { phoneBridgesBase } from '~/core/net/request';
import { isSameServer } from '~/core/net/routing/byServer';
import { useServersInUse } from '~/core/servers/pairingHooks';
import { olderTargetsStore } from '~/core/sessions/cachedLists';
import { isHeld, quietMarks } from '~/core/sessions/holds/holds';
import type { StateMap } from '~/core/sessions/reads/states';
import { onUnheard } from '~/core/sessions/reads/unheard';
import { knownSession } from '~/core/sessions/rows/knownSessions';
import { isRoom } from '~/core/sessions/rows/rowKinds';
import { isReplyUnread } from '~/core/sessions/rows/rowTests';
import { seenVersion } from '~/core/sessions/seen/seen';
import { unsentChanges } from '~/core/sessions/sends/sends';
import { refreshAfterChange, useSessions } from '~/core/sessions/sessions';
import { useTranslate } from '~/i18n/runtime';
import { filledText, list, maybe } from '~/lib/data/fields';
import { sameJson } from '~/lib/data/records';
import { liveReaders, useStore } from '~/lib/store';
import { steadyNow } from '~/lib/time';
import { type ListMode, listSettings } from '~/lists/model/listView';
import { chooseProject, threadFilter } from '~/lists/model/threadFilter';
import { dropHiddenAccounts, useHiddenAccounts } from '~/sessions/chats/accounts';
import { type ArrangedList, arrangeList, decidingStates, dependsOnSeen } from '~/sessions/chats/arrangeList';
import { chatsKinds, setChatsKind, setChatsSpaces } from '~/sessions/chats/chatsView';
import { chosenServer } from '~/sessions/chats/chosenServer';
import { isFrom } from '~/sessions/chats/filterChats';
import { countHidden, type LeftOut, wantsOlder } from '~/sessions/chats/leftOut';
import { newChatTarget } from '~/sessions/spaces/newChatTarget';

/** What one of the three lists is made of: its stored view, and the conversations of all servers. */
export function useListData(mode: ListMode) {
  const t = useTranslate();
  const view = useStore(listSettings[mode].view);
  const { sessions, places, spaces, projectMail, missing, error, loading, stale, reload } = useSessions(
    wantsOlder(view),
  );
  const hasOlder = useStore(olderTargetsStore, (list) => list !== undefined);
  const hidden = useHiddenAccounts();
  const paired = useServersInUse();
  const page = usePageServer();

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
    /** The list's rows before any filter, without those of hidden accounts. */
    rows,
    /** Those of them that the chosen server has, which is what the spaces count. */
    serverRows: server === null ? rows : rows.filter(isFrom(server)),
    /** Conversations that have rested for a month are missing. */
    lacksOlder: wantsOlder(view) ? !hasOlder && !loading : true,
    /** The servers on show whose conversations may be missing. */
    missing: server === null ? missing : missing.filter(({ base }) => isSameServer(base, server)),
    servers,
    /** The chosen server, if it is one of those on offer. */
    server,
    /** The servers whose conversations show, by name if there are several. */
    shownServers:
      paired.length > 1 ? paired.filter(({ base }) => server === null || base === server) : [{ base: page, name: '' }],
    spaces,
    projectMail,
    newChat: newChatTarget(view, { sessions, places, spaces }, paired),
    error,
    loading,
    stale,
    reload,
  };
}

export type ListData = ReturnType<typeof useListData>;

const readers = {
  usual: liveReaders({ arrangeList }, quietMarks, unsentChanges),
  bySeen: liveReaders({ arrangeList }, seenVersion, unsentChanges),
};

/** Keeps a value's identity for as long as its content stays the same. */
function useSteady<T>(value: T): T {
  const [kept, keep] = useState(value);
  if (sameJson(kept, value)) return kept;
  keep(value);
  return value;
}

/** A list's sections. A change of state leaves them as they are, unless it moves a row in or out. */
export function useSections({ rows, view, server }: ListData, query: string, states: StateMap): ArrangedList {
  const t = useTranslate();
  const { arrangeList } = useStore(dependsOnSeen(view) ? readers.bySeen : readers.usual);
  // Memoised by hand: the compiler would tie both to `states`, and sorting 2,000 rows takes several milliseconds.
  const mailRows = useMemo(() => rows.filter(({ mail_from }) => mail_from), [rows]);
  const deciding = useSteady(decidingStates(view, mailRows, states));
  return useMemo(
    () => arrangeList(rows, { ...view, server }, query, deciding, t),
    [arrangeList, rows, view, server, query, deciding, t],
  );
}

/** What a list leaves out. It is worth knowing where the user searches, or sees nothing. */
export function useLeftOut(data: ListData, query: string, list: ArrangedList): LeftOut {
  const { allRows, rows, view, server, lacksOlder, missing } = data;
  const isAsked = query.trim() !== '' || list.found === 0;
  const hidden = useMemo(
    () => (isAsked ? countHidden(list, { allRows, rows }, { ...view, server }, query) : 0),
    [isAsked, list, allRows, rows, view, server, query],
  );
  return { hidden, older: lacksOlder, servers: missing };
}

/** How often an unlisted session may cause a read, and how soon again. */
const mostTries = 6;
const pauseMs = 10_000;

/** Whether a list from now may show a chat as unread, and the last one doesn't. */
function mayTurnUnread(session: string): boolean {
  const row = knownSession(session);
  return !row || (isRoom(row) && !isHeld(session) && !isReplyUnread(row, row.recap?.at ?? 0));
}

/** In a browser, only the count of unheard replies tells at once that a person has written. */
function readIfFromPerson(sessions: string[]): void {
  if (sessions.some(mayTurnUnread)) refreshAfterChange();
}

/**
 * Reads the list anew for what a person has just written, and for sessions that have a state and no row: they began after it
 * was read.
 */
export function useUnlistedNews(states: StateMap, { sessions, loading }: ListData): void {
  useEffect(() => onUnheard(readIfFromPerson), []);
  const [tries] = useState(() => new Map<string, { at: number; n: number }>());
  useEffect(() => {
    if (loading) return;
    const listed = new Set(sessions.map(({ session }) => session));
    const now = steadyNow();
    const due = Object.keys(states).filter((session) => {
      const { at, n } = tries.get(session) ?? { at: 0, n: 0 };
      if (listed.has(session) || n >= mostTries || now - at < pauseMs) return false;
      tries.set(session, { at: now, n: n + 1 });
      return true;
    });
    // It may not know of them yet.
    if (due.length) refreshAfterChange();
  }, [states, sessions, loading, tries]);
}

const arrival = v.looseObject({
  project: maybe(filledText),
  space: maybe(filledText),
  spaces: list(filledText),
  kind: maybe(v.picklist(chatsKinds)),
});

/** Narrows a list to what the link that opened it asks for. In the list of chats that applies only once. */
export function useArrival(mode: ListMode): void {
  const location = useLocation();
  const navigate = useNavigate();
  useEffect(() => {
    const parsed = v.safeParse(arrival, location.state);
    if (!parsed.success) return;
    const { kind, space, spaces, ...rest } = parsed.output;
    if (mode === 'threads' && rest.project && rest.project !== threadFilter.get().project) chooseProject(rest.project);
    const chosen = spaces.length || !space ? spaces : [space];
    if (mode !== 'chats' || !(kind || chosen.length)) return;
    if (kind) setChatsKind(kind);
    if (chosen.length) setChatsSpaces(chosen);
    void navigate({ pathname: location.pathname, search: location.search }, { replace: true, state: rest });
  }, [mode, location, navigate]);
}
