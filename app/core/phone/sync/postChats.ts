import * as v from 'valibot';
import { ApiError } from '~/core/model/apiError';
import { post, rawAnswer } from '~/core/net/call';
import { type LocalChat, localChatsByNetwork } from '~/core/phone/rooms/localChats';
import { currentServerBase } from '~/core/servers/serverBase';
import { oneAtATime } from '~/lib/async/oneAtATime';
import { validEntries } from '~/lib/data/fields';
import { readStored, writeStored } from '~/lib/storage';
import { parseStored } from '~/lib/store';
import { hasLocalChats } from './localServer';

const postedKey = (base: string) => `mivora.localChats.posted.${base}`;
const noAccountKey = (base: string) => `mivora.chat.localNoAccount.${base}`;

/** By network: the list that a server was given last, as text. */
const postedLists = (base: string) => parseStored(readStored(postedKey(base)), validEntries(v.string()), {});

const postedChats = v.array(v.object({ id: v.string(), name: v.optional(v.string(), '') }));

/** By local chat id: the names under which this phone has posted its chats to the current server. */
export function postedNames(): Map<string, string> {
  const lists = Object.entries(postedLists(currentServerBase()));
  return new Map(
    lists.flatMap(([network, list]) =>
      parseStored(list, postedChats, []).map(({ id, name }) => [`local:${network}:${id}`, name] as const),
    ),
  );
}

const withoutAccounts = (chats: LocalChat[]) => chats.map(({ account: _, ...chat }) => chat);

const refusesAccounts = (error: unknown) =>
  error instanceof ApiError && error.status === 400 && error.payload.field === 'account';

/** Posts a network's list if it has changed, and returns it serialised. */
async function postList(base: string, network: string, listed: LocalChat[], posted?: string): Promise<string> {
  const sendsAccounts = !readStored(noAccountKey(base));
  const chats = sendsAccounts ? listed : withoutAccounts(listed);
  const list = JSON.stringify(chats);
  if (list === posted) return list;
  try {
    await post('/local/chats', { network, chats, full: true }, rawAnswer, { server: base });
    return list;
  } catch (error) {
    if (!sendsAccounts || !refusesAccounts(error)) throw error;
    writeStored(noAccountKey(base), '1');
    return postList(base, network, listed, posted);
  }
}

async function postAll(): Promise<void> {
  const base = currentServerBase();
  if (!(await hasLocalChats())) return;
  const posted = postedLists(base);
  for (const [network, chats] of Object.entries(localChatsByNetwork())) {
    // The user may switch servers meanwhile: the other one has lists of its own.
    if (currentServerBase() !== base) break;
    try {
      posted[network] = await postList(base, network, chats, posted[network]);
    } catch {
      // It stays unposted, and is tried again with the next list.
    }
  }
  writeStored(postedKey(base), JSON.stringify(posted));
}

/** Posts this phone's changed chat lists to the current server. Failures are retried next time. */
export const postLocalChats = oneAtATime(() => postAll().catch(() => {}));
