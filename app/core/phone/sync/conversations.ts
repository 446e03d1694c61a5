import { fetchReadReceiptSettings } from '~/core/api/settings/settings';
import { isBridgedSession, isLocalChat } from '~/core/model/ids';
import type { SessionRow } from '~/core/model/sessionRow';
import { dispatchPhoneEvent } from '~/core/phone/companion/bridges';
import { lastPhoneChats, loadPhoneChats } from '~/core/phone/rooms/chatList';
import { localChatIdOf } from '~/core/phone/rooms/localChats';
import { rememberPhoneRooms } from '~/core/phone/rooms/roomLog';
import { currentServerBase } from '~/core/servers/serverBase';
import { loadCachedTargets } from '~/core/sessions/cachedLists';
import type { FetchedList } from '~/core/sessions/reads/listAnswers';
import { isLocalRow } from '~/core/sessions/rows/rowKinds';
import { translate } from '~/i18n/runtime';
import { oncePerMinute } from '~/lib/async/oncePerMinute';
import { sameJson } from '~/lib/data/records';
import { sleep } from '~/lib/time';
import { learnLocalSupport } from './localServer';
import { mirrorNetworkChanges } from './networkChanges';
import { postedNames, postLocalChats } from './postChats';

/** What the user has set on the server for a chat of this phone. */
const serverFields = [
  'archived',
  'archived_at',
  'sealed',
  'speech',
  'speech_own',
  'priority',
  'read_receipts',
  'read_receipts_own',
  'top',
  'quiet',
  'quiet_rule',
  'muted',
  'remind',
  'reminded',
  'tags',
  'issue',
  'kind',
  'device',
  'device_name',
] as const satisfies (keyof SessionRow)[];

/** Merges the phone's and the server's row for a chat. */
function joinRows(phone: SessionRow, server: SessionRow, posted: string | undefined): SessionRow {
  const present = serverFields.filter((field) => server[field] !== undefined);
  return {
    ...phone,
    ...Object.fromEntries(present.map((field) => [field, server[field]])),
    // A title that is not the one this phone has posted was given by the user.
    title: server.title && server.title !== posted ? server.title : phone.title,
    marked_unread: phone.marked_unread || server.marked_unread,
    local: true,
  };
}

/** A chat that another phone carries. */
const elsewhere = (row: SessionRow): SessionRow => ({
  ...row,
  harness: 'matrix',
  local: true,
  title: row.title || row.network?.name || translate('messages.onThisPhone'),
});

/** The servers' conversations and the phone's in one list. A chat that both know is one row, the phone's. */
export function mergeLocalChats(server: SessionRow[], phone: SessionRow[]): SessionRow[] {
  if (!server.some(isLocalRow)) return phone.length ? [...server, ...phone] : server;
  const locals = new Map(server.filter(({ session }) => isLocalChat(session)).map((row) => [row.session, row]));
  const names = postedNames();
  const joined = phone.map((row) => {
    const id = localChatIdOf(row.session) ?? '';
    const known = locals.get(id);
    locals.delete(id);
    return known ? joinRows(row, known, names.get(id)) : row;
  });
  const left = server.flatMap((row) => {
    if (!isLocalChat(row.session)) return row;
    return locals.has(row.session) ? elsewhere(row) : [];
  });
  return [...left, ...joined];
}

/** Fetching the setting also stores it as this device's default. */
const refreshReadMode = oncePerMinute(async (server) => {
  await fetchReadReceiptSettings({ server }).catch(() => {});
});

/** A companion that takes longer is represented by the chats that it listed last. */
const waitMs = 3_000;

/** Before the companion's first answer, its chats are those of the list that an earlier visit has saved. */
async function withSavedChats(server: SessionRow[]): Promise<SessionRow[]> {
  const saved = (await loadCachedTargets())?.sessions.filter(({ session }) => isBridgedSession(session)) ?? [];
  if (!saved.length) return mergeLocalChats(server, []);
  return [...server.filter(({ session }) => !isLocalChat(session)), ...saved];
}

/** Adds the chats that the phone bridges to the servers' conversations, and keeps both sides in step. */
export async function joinPhoneChats(asked: Promise<FetchedList>): Promise<FetchedList> {
  const before = lastPhoneChats.get();
  const loading = loadPhoneChats();
  const answered = Promise.race([loading, sleep(waitMs).then(() => undefined)]);
  const list = await asked;
  const answer = await answered;
  if (!answer) {
    // Screens read the list again once the late answer is there, if it brings anything new.
    void loading.then((late) => late && !sameJson(late, before) && dispatchPhoneEvent('mivora:phone-bridges'));
  }
  const phone = answer ?? before;
  const sessions = phone ? mergeLocalChats(list.sessions, phone) : await withSavedChats(list.sessions);
  if (sessions === list.sessions) return list;
  void learnLocalSupport();
  if (phone?.length) {
    rememberPhoneRooms(phone);
    void refreshReadMode(currentServerBase());
    void mirrorNetworkChanges();
    void postLocalChats();
  }
  return { ...list, sessions };
}
