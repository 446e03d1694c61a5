import { isPhoneSession } from '~/core/model/ids';
import { fromBase64, toBase64Url } from '~/lib/data/base64';

/** The session id of a room of the companion. */
export const phoneSessionId = (room: string) => `phone.${toBase64Url(new TextEncoder().encode(room))}`;

/** The room behind a session id; empty for any other id. */
export function phoneRoomOf(session: string): string {
  if (!isPhoneSession(session)) return '';
  try {
    const base64 = session.slice('phone.'.length).replaceAll('-', '+').replaceAll('_', '/');
    return new TextDecoder().decode(fromBase64(base64));
  } catch {
    return '';
  }
}

/** The networks whose chats the user's server may know too. */
const sharedNetworks = ['meta', 'instagram', 'whatsapp', 'gmessages'];

export const isSharedNetwork = (network: string) => sharedNetworks.includes(network);

/** The id by which the user's server knows a chat, from its id on the network; nothing when it can't know it. */
export const localChatId = (network: string, chat: string): string | undefined =>
  isSharedNetwork(network) && /^[a-z\d][\w.@+=-]{0,127}$/i.test(chat) ? `local:${network}:${chat}` : undefined;

/** The network of a chat that goes by such an id. */
export const localChatNetwork = (id: string) => id.split(':')[1] ?? '';
