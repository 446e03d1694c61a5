import * as v from 'valibot';
import { type CompanionLogin, type CompanionStatus, networkOfLogin } from '~/core/phone/companion/status';
import { flag, list, maybe, number, texts } from '~/lib/data/fields';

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
