import * as v from 'valibot';
import { readReceiptMode } from '~/core/device/readMode';
import type { SessionRow } from '~/core/model/sessionRow';
import { phoneBridgesBase } from '~/core/net/request';
import { askCompanion } from '~/core/phone/companion/bridges';
import { isCompanionUsable } from '~/core/phone/companion/state';
import { type CompanionStatus, lastStatus, phoneNetworkOf } from '~/core/phone/companion/status';
import { seenAt } from '~/core/sessions/seen/marks';
import { translate } from '~/i18n/runtime';
import { oneAtATime } from '~/lib/async/oneAtATime';
import { createStore } from '~/lib/store';
import { accountOf, chatsAnswer, keepLocalChats, localChatIdOf, noLocalChats, type PhoneChat } from './localChats';
import { phoneSessionId } from './roomIds';

function rowOf(chat: PhoneChat, status: CompanionStatus): SessionRow {
  const { room_id: room, last_message: last } = chat;
  const here = translate('messages.onThisPhone');
  const session = phoneSessionId(room);
  const account = accountOf(chat, status);
  const network = phoneNetworkOf(status, chat.network) ?? { id: phoneBridgesBase, name: here };
  const label = status.logins.length > 1 && chat.receiver && account?.name;
  const isNew = chat.unread > 0 && (last?.ts ?? 0) > (seenAt(session) ?? -1);
  const { mode, own } = readReceiptMode(room);
  return {
    session,
    server: { base: phoneBridgesBase, name: label ? `${here} · ${label}` : here },
    title: chat.name || here,
    live: false,
    pane: null,
    ...(last && { at: Math.floor(last.ts / 1000), last_from_you: last.own }),
    harness: 'matrix',
    network: { ...network, ...(account && { account }) },
    marked_unread: chat.marked_unread || isNew,
    read_receipts: mode,
    read_receipts_own: own,
    ...(chat.phone && chat.is_direct !== false && { phone: chat.phone }),
    source: 'phone',
  };
}

async function readPhoneChats(): Promise<SessionRow[]> {
  if (!(await isCompanionUsable())) return [];
  const [status, answer] = await Promise.all([lastStatus(), askCompanion('chats')]);
  const { chats } = v.parse(chatsAnswer, answer);
  keepLocalChats(chats, status);
  return chats.map((chat) => rowOf(chat, status));
}

/** What the companion listed last; undefined until it has answered. */
export const lastPhoneChats = createStore<SessionRow[] | undefined>(undefined);

/**
 * The chats that the companion bridges, as rows of the lists: none without a companion that can be used, undefined when
 * it fails. Nothing ends a call to a companion that hangs, so there is never a second one.
 */
export const loadPhoneChats = oneAtATime(async () => {
  const chats = await readPhoneChats().catch(() => undefined);
  if (chats) lastPhoneChats.set(chats);
  return chats;
});

/** The id by which the user's server knows a phone chat, looked up when no list was read yet. */
export async function findLocalChatId(session: string): Promise<string | undefined> {
  if (noLocalChats()) await loadPhoneChats();
  return localChatIdOf(session);
}
