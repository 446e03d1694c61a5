import * as v from 'valibot';
import { type CompanionLogin, type CompanionStatus, networkOfLogin } from '~/core/phone/companion/status';
import { flag, list, maybe, number, texts } from '~/lib/data/fields';
import { mergeUnique } from '~/lib/data/lists';
import { isSharedNetwork, localChatId, localChatNetwork, phoneRoomOf } from './roomIds';

const phoneChat = v.object({
  room_id: v.string(),
  ...texts(
    'name',
    /** Empty for the companion's main network. */
    'network',
    /** The chat's own id on its network. */
    'portal_id',
    /** The login that receives it. */
    'receiver',
    /** The other person's number. */
    'phone',
  ),
  is_direct: maybe(v.boolean()),
  last_message: maybe(v.object({ /** Milliseconds. */ ts: v.number(), own: flag })),
  unread: number,
  marked_unread: flag,
});

/** A chat as the companion lists it. */
export type PhoneChat = v.InferOutput<typeof phoneChat>;

export const chatsAnswer = v.object({ chats: list(phoneChat) });

/** The user's account on a network that receives a chat. */
export interface ChatAccount {
  id: string;
  name?: string;
}

/** A label that distinguishes a login from the others. */
function labelOf(login: CompanionLogin, { logins }: CompanionStatus): string {
  const { remote_name: name, email, signed_in_with: way } = login;
  const isUnique = logins.every((other) => other === login || other.remote_name !== name);
  return (isUnique && name) || email || way || name;
}

/** The login that receives a chat: the one it names, else the only one of its network. */
function loginOf({ receiver, network }: PhoneChat, status: CompanionStatus): CompanionLogin | undefined {
  if (receiver) return status.logins.find(({ id }) => id === receiver);
  const logins = status.logins.filter((login) => networkOfLogin(status, login) === (network || status.network));
  return logins.length === 1 ? logins[0] : undefined;
}

export function accountOf(chat: PhoneChat, status: CompanionStatus): ChatAccount | undefined {
  const login = loginOf(chat, status);
  const name = login && labelOf(login, status);
  return login && { id: login.id, ...(name && { name }) };
}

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
