import { quickChange } from '~/core/api/call';
import { fetchBridges } from '~/core/api/people/bridges';
import { fetchReadReceiptSettings, setReadReceiptDefault } from '~/core/api/settings/settings';
import { hasNoAnswer } from '~/core/net/apiError';
import { storedFeatures } from '~/core/net/features/features';
import { type ServerInUse, serversInUse } from '~/core/pairing/pairings';
import { setDefaultReadMode } from '~/core/phone/readMode';
import { translate } from '~/i18n/runtime';
import { toError } from '~/lib/async/toError';
import { dotted } from '~/lib/text';

/** A server that has chats with people. */
export interface ChatServer extends ServerInUse {
  /** When it marks them read on their network: "open", or "reply". Absent while it hasn't said. */
  mode?: string;
  /** Why it hasn't, or why it kept that mode. */
  error?: Error;
}

/** None may hold up the others for long. */
const limitMs = 10_000;

/** Nothing for a server without chats, or that keeps them from this device. */
async function read(server: ServerInUse, signal?: AbortSignal): Promise<ChatServer | undefined> {
  const options = { at: server.base, signal, limitMs };
  try {
    const [{ mode }] = await Promise.all([fetchReadReceiptSettings(options), fetchBridges(options)]);
    return { ...server, mode };
  } catch (error) {
    const mayHaveChats = hasNoAnswer({ error: toError(error) }) && storedFeatures(server.base)?.bridges !== false;
    return mayHaveChats ? { ...server, error: toError(error) } : undefined;
  }
}

async function send(server: ChatServer, mode: 'open' | 'reply'): Promise<ChatServer> {
  try {
    const answer = await setReadReceiptDefault(mode, quickChange({ at: server.base, limitMs }));
    return { ...server, mode: answer.mode, error: undefined };
  } catch (error) {
    // Perhaps only the answer was lost.
    const now = hasNoAnswer({ error: toError(error) }) ? await read(server) : undefined;
    return now?.mode === mode ? now : { ...server, error: toError(error) };
  }
}

/** Each server sets this for the phone's own chats, too. They follow the current one. */
function followCurrent(servers: ChatServer[]): ChatServer[] {
  const mode = servers.find(({ current }) => current)?.mode;
  if (mode) setDefaultReadMode(mode);
  return servers;
}

/** The servers that have chats. Fails if none of them answers. */
export async function loadChatServers(signal?: AbortSignal): Promise<ChatServer[]> {
  const answers = await Promise.all(serversInUse().map((server) => read(server, signal)));
  const servers = answers.filter((server) => server !== undefined);
  if (servers[0]?.error && servers.every(({ error }) => error)) throw servers[0].error;
  return followCurrent(servers);
}

/** Has every server mark chats read as soon as they are opened, or only with a reply. Some may fail. */
export const setReadOnOpen = async (servers: ChatServer[], on: boolean) =>
  followCurrent(await Promise.all(servers.map((server) => send(server, on ? 'open' : 'reply'))));

/** Whether people may be told that a chat was opened: off means off at every server. */
export const readsOnOpen = (servers: ChatServer[]) => servers.some(({ mode = 'open' }) => mode === 'open');

/** Which servers have failed, and why. */
export function failuresOf(servers: ChatServer[]): string {
  const isNamed = servers.length > 1;
  const lines = servers.map(({ name, error }) => {
    if (!error || !isNamed || error.message.includes(name)) return error?.message;
    return translate('common.labelled', { label: name, value: error.message });
  });
  return dotted(...lines);
}
