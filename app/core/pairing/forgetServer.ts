import { forgetRefs } from '~/core/api/conversations/refs';
import { keepOfflineVideosOf } from '~/core/cache/offlineVideoDb';
import { cachedThreads, dropCachedThread } from '~/core/cache/threads';
import { shareQueue, shareUploads } from '~/core/files/ShareQueue';
import { isBridgedSession } from '~/core/model/ids';
import { clearSharedFiles } from '~/core/native/files/shareIn';
import { clearThreadNotification } from '~/core/native/notify/notifications';
import { threadHolders } from '~/core/net/routing/threadServers';
import { type Pairing, readCurrentPairing, readOtherPairings } from '~/core/servers/pairingStore';
import {
  findPairing,
  lastingKey,
  makeCurrent,
  pairingForServer,
  serverKey,
  storedPairings,
  writeOtherPairings,
} from '~/core/servers/pairings';
import { rereadSecure } from '~/core/servers/secureStorage';
import { baseKeyOf, currentServerBase } from '~/core/servers/serverBase';
import { resetAllServerStores } from '~/core/servers/serverStore';
import { draftKeys, hasDraft, removeDrafts, staysHere } from '~/core/sessions/drafts/drafts';
import { syncDraft } from '~/core/sessions/drafts/serverDraft';
import { arrived, forgetMarks } from '~/core/sessions/seen/marks';
import { removeNotices } from '~/core/sessions/seen/noticeList';
import { loadPendingSends, savePendingSends, threadsWithSends } from '~/core/sessions/sends/sends';
import { forgetAnswers, sessionsWithOwnWords } from '~/core/thread/answers';
import { writeStored } from '~/lib/storage';
import { removeStored } from '~/lib/store';
import { sleep } from '~/lib/time';
import { revokeToken, signedOutKey } from './signOut';
import { forgetUnfinished, readUnfinished } from './unfinished';

/** What tells of the user beside the threads. It goes with the last server; the device's own settings stay. */
const personalKeys = [
  'mivora.bridges.dismissed',
  'mivora.chat.agentsSeenSince',
  'mivora.chat.chatsQuery',
  'mivora.chat.chatsView',
  'mivora.chat.clockAhead',
  'mivora.chat.messagesQuery',
  'mivora.chat.movedServers',
  'mivora.chat.projectViews',
  'mivora.chat.recentFinds',
  'mivora.chat.recentSearches',
  'mivora.chat.savedViews.v1',
  'mivora.chat.searchDraft',
  'mivora.chat.seenSince',
  'mivora.chat.threadFilter',
  'mivora.chat.threadGroupsClosed',
  'mivora.chat.threadServers',
  'mivora.chat.threadsQuery',
  'mivora.chat.uploadServers',
  'mivora.chat.welcome',
  'mivora.composer.clips',
  'mivora.connectionLog',
  'mivora.connectionRuns',
  'mivora.deviceRules',
  'mivora.listenLog.pending',
  'mivora.mediaTrail',
  'mivora.presetRename',
  'mivora.reading-places',
  'mivora.share.held',
  'mivora.slash.recent',
  'mivora.tidy.chosen',
  'mivora.unfinished',
];

/** What names threads that were shown last. */
const lastShownKeys = ['mivora.speech.kept', 'mivora.lastRoute', 'mivora.chat.answered', 'mivora.chat.noReplies'];

const isLast = ({ token }: Pairing) => storedPairings().every((other) => other.token === token);

/** The address at which requests use a pairing; empty if they use another one of that server. */
function addressInUse({ token, server }: Pairing): string {
  if (readCurrentPairing()?.token === token) return currentServerBase();
  return pairingForServer(server.base)?.token === token ? server.base : '';
}

/**
 * Which drafts and threads on this device go with a pairing. The phone's own chats have no server. The result stays
 * right when the pairing is gone.
 */
export function ownedBy(pairing: Pairing): (session: string) => boolean {
  if (isLast(pairing)) return (session) => !isBridgedSession(session);
  const holderOf = threadHolders();
  const base = serverKey(pairing);
  const isCurrent = readCurrentPairing()?.token === pairing.token;
  const isUsed = isCurrent || addressInUse(pairing) !== '';
  return (session) => {
    if (isBridgedSession(session) || staysHere(session)) return false;
    const holder = holderOf(session);
    return holder ? isUsed && baseKeyOf(holder) === base : isCurrent;
  };
}

/** How long signing out waits for a server to take the drafts. */
const limitMs = 5_000;

/** Gives a server the drafts of its threads, so that the next sign-in brings them back. Returns whether it has all. */
async function pushDrafts(pairing: Pairing): Promise<boolean> {
  const drafts = draftKeys().filter(ownedBy(pairing)).filter(hasDraft);
  const pushed = Promise.all(drafts.map((session) => syncDraft(session)));
  return (await Promise.race([pushed, sleep(limitMs).then(() => [false])])).every(Boolean);
}

/** A stored pairing by its key or its server's address; the current one by default. */
function findStored(key?: string): { pairing: Pairing; current: boolean } | undefined {
  const pairing = key === undefined && readCurrentPairing();
  return pairing ? { pairing, current: true } : findPairing(key ?? '');
}

/**
 * Whether signing out of a server would lose something that the user has written or shared. Ask this first: it gives
 * the server the drafts that it doesn't have yet.
 */
export async function hasUnsent(key?: string): Promise<boolean> {
  const pairing = findStored(key)?.pairing;
  if (!pairing) return false;
  const isOwn = ownedBy(pairing);
  const isSent = (session: string) => loadPendingSends(session).every(({ state }) => state === 'sent');
  return (
    !(await pushDrafts(pairing)) ||
    Object.keys(readUnfinished(addressInUse(pairing)).forms).length > 0 ||
    !threadsWithSends().filter(isOwn).every(isSent) ||
    sessionsWithOwnWords().some(isOwn) ||
    shareUploads.get().some(({ draftKey }) => isOwn(draftKey))
  );
}

function forgetWords(isOwn: (session: string) => boolean): void {
  removeDrafts(draftKeys().filter(isOwn));
  for (const session of threadsWithSends().filter(isOwn)) savePendingSends(session, []);
  forgetAnswers(isOwn);
  for (const { id, draftKey } of shareUploads.get()) if (isOwn(draftKey)) shareQueue.remove(id);
  forgetRefs(isOwn);
}

/** Forgets the threads that this device has read from a server, but nothing that the user has written. */
export async function forgetThreads(isOwn: (session: string) => boolean): Promise<void> {
  removeStored(lastShownKeys);
  removeNotices(({ session }) => isOwn(session));
  for (const session of Object.keys(arrived.get()).filter(isOwn)) clearThreadNotification(session);
  await Promise.all((await cachedThreads()).filter(isOwn).map(dropCachedThread));
}

/** The next server takes over. What has gone makes room for it; should that not do, this device has none for now. */
async function leaveCurrent(): Promise<void> {
  const [next = null, ...rest] = readOtherPairings();
  await makeCurrent(next, rest).catch(() => makeCurrent(null));
  writeStored(signedOutKey, '1');
}

interface SignOut {
  /** The pairing's key or its server's address; the current one by default. */
  key?: string;
  /** Asks the server to revoke the credential. */
  revokes?: boolean;
}

/** Removes a pairing, with all that this device keeps of its user. Resolves to whether the credential was revoked. */
export async function signOutOf({ key, revokes = false }: SignOut = {}): Promise<boolean> {
  await rereadSecure();
  const found = findStored(key);
  if (!found) return false;
  const { pairing, current } = found;
  const revoked = revokes && (await revokeToken(pairing, current ? currentServerBase() : pairing.server.base));
  const [isOwn, wasLast] = [ownedBy(pairing), isLast(pairing)];
  forgetWords(isOwn);
  forgetUnfinished(addressInUse(pairing));
  if (current) await leaveCurrent();
  else await writeOtherPairings(readOtherPairings().filter(({ token }) => token !== pairing.token));
  // The lists in memory have the threads of all servers. And from here on, an open thread is no longer stored.
  resetAllServerStores();
  if (wasLast) {
    removeStored(personalKeys);
    clearSharedFiles();
  }
  await Promise.all([forgetThreads(isOwn), keepOfflineVideosOf(storedPairings().map(lastingKey))]);
  forgetMarks(isOwn);
  return revoked;
}
