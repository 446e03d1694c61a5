import { isPhoneSession } from '~/core/model/ids';
import { readAnswer, routedFetch } from '~/core/net/request';
import { serverTime } from '~/core/net/routing/serverClock';
import { findLocalChatId } from '~/core/phone/rooms/chatList';
import { readBody, tellPhoneRead } from '~/core/phone/rooms/router';
import { type LedgerField, noteChange } from './ledger';
import { hasLocalChats } from './localServer';
import { pushPhoneSettings } from './localSettings';

type Fields = Record<string, unknown>;

/** The changes that the server keeps for the phone's chats; true for those that the companion applies too. */
const changes: Record<string, boolean> = {
  '/session/archive': true,
  '/session/mark': true,
  '/session/read': true,
  '/session/quiet': true,
  '/session/mute': true,
  '/session/remind': true,
  '/session/priority': true,
  '/session/tags': false,
  '/session/issue': false,
  '/session/seal': false,
  '/speech/heard': false,
  '/rename': false,
};

function changedFields(path: string, body: Fields): LedgerField[] {
  if (path === '/session/mute') return ['muted'];
  if (path === '/session/archive') return ['archived'];
  if (path !== '/session/mark') return [];
  return [...('top' in body ? ['pinned' as const] : []), ...('unread' in body ? ['marked_unread' as const] : [])];
}

/**
 * Sends a change of a phone chat to the current server, under the server's id for it. Null if the server doesn't store
 * it, in which case the phone handles it.
 */
export async function proxyPhoneChange(path: string, init: RequestInit): Promise<Response | null> {
  if (init.method !== 'POST' || !(path in changes)) return null;
  const body = readBody(init.body);
  const session = String(body.session ?? '');
  if (!isPhoneSession(session)) return null;
  const isKept = hasLocalChats();
  // Without the server, the phone can still tell a chat's network that it was read.
  if (!(await (path === '/session/read' ? isKept.catch(() => false) : isKept))) return null;
  const chat = await findLocalChatId(session);
  if (!chat) return null;

  const answer = await routedFetch(path, { ...init, body: JSON.stringify({ ...body, session: chat }) }, null);
  const told = answer.ok && (await readAnswer(answer.clone(), undefined, true).catch(() => null));
  if (!told) return answer;
  if (told.session === chat) told.session = session;
  if (told.ok !== false) {
    const at = typeof body.changed_at === 'number' ? body.changed_at * 1000 : serverTime();
    if (told.stale !== true) for (const field of changedFields(path, body)) noteChange(chat, field, at);
    if (changes[path]) void pushPhoneSettings();
    if (path === '/session/read' && told.tell === true) {
      const read = await tellPhoneRead(session, typeof body.id === 'string' ? body.id : undefined).catch(
        () => undefined,
      );
      if (read) Object.assign(told, { read, up_to: read });
    }
  }
  return Response.json(told);
}
