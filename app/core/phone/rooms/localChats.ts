import type { CompanionStatus } from '~/core/phone/companion/status';
import { mergeUnique } from '~/lib/data/lists';
import { accountOf, type ChatAccount, type PhoneChat } from './phoneChat';
import { isSharedNetwork, localChatId, localChatNetwork, phoneRoomOf } from './roomIds';

/** A phone chat as it is reported to the user's server. */
export interface LocalChat {
  /** Its id on the network. */
  id: string;
  kind: 'person' | 'group';
  name?: string;
  /** Seconds. */
  updated?: number;
  account?: ChatAccount;
}

/** The chats of the last list that the user's server may know too, by room. */
let chats = new Map<string, { id: string; chat: LocalChat }>();
let networks: string[] = [];

function localChat(listed: PhoneChat, status: CompanionStatus): LocalChat {
  const { portal_id: id, is_direct, name, last_message: last } = listed;
  const account = accountOf(listed, status);
  return {
    id,
    kind: is_direct ? 'person' : 'group',
    ...(name && { name }),
    ...(last && { updated: Math.floor(last.ts / 1000) }),
    ...(account && { account }),
  };
}

/** Stores the companion's chat list. */
export function keepLocalChats(listed: PhoneChat[], status: CompanionStatus): void {
  chats = new Map();
  for (const chat of listed) {
    const id = localChatId(chat.network || status.network, chat.portal_id);
    if (id) chats.set(chat.room_id, { id, chat: localChat(chat, status) });
  }
  const ofStatus = status.networks.map(({ id }) => id).filter(isSharedNetwork);
  const ofChats = [...chats.values()].map(({ id }) => localChatNetwork(id));
  networks = mergeUnique(ofStatus, ofChats);
}

export const noLocalChats = () => chats.size === 0;

/** The id by which the user's server knows a phone chat; nothing for one that it can't know. */
export const localChatIdOf = (session: string): string | undefined => chats.get(phoneRoomOf(session))?.id;

/** The chats by network, including bridged networks without any chats. */
export function localChatsByNetwork(): Record<string, LocalChat[]> {
  const all = [...chats.values()];
  return Object.fromEntries(
    networks.map((network) => [network, all.flatMap(({ id, chat }) => (localChatNetwork(id) === network ? chat : []))]),
  );
}
