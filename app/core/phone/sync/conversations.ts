import { fetchReadReceiptSettings } from '~/core/api/settings/settings';
import { loadCachedTargets } from '~/core/cache/lists';
import { currentServerBase } from '~/core/pairing/serverBase';
import { dispatchPhoneEvent } from '~/core/phone/companion/bridges';
import { lastPhoneChats, loadPhoneChats } from '~/core/phone/rooms/chatList';
import { rememberPhoneRooms } from '~/core/phone/rooms/roomLog';
import { isBridgedSession, isLocalChat } from '~/core/sessions/ids';
import type { TargetsList } from '~/core/sessions/reads/listAnswers';
import type { SessionRow } from '~/core/sessions/sessionRow';
import { oncePerMinute } from '~/lib/async/oncePerMinute';
import { sameJson } from '~/lib/data/records';
import { sleep } from '~/lib/time';
import { mergeLocalChats } from './mergeChats';
import { learnLocalNames } from './names';
import { mirrorNetworkChanges } from './networkChanges';
import { postLocalChats } from './postChats';

/** Fetching the setting also stores it as this device's default. */
const refreshReadMode = oncePerMinute(async () => {
  await fetchReadReceiptSettings().catch(() => {});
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
export async function joinPhoneChats(asked: Promise<TargetsList>): Promise<TargetsList> {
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
  void learnLocalNames();
  if (phone?.length) {
    rememberPhoneRooms(phone);
    void refreshReadMode(currentServerBase());
    void mirrorNetworkChanges();
    void postLocalChats();
  }
  return { ...list, sessions };
}
