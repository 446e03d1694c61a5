import { phoneFilePrefix } from '~/core/cache/phoneFiles';
import { isLocalChat } from '~/core/model/ids';
import { requestSession } from '~/core/net/routing/route';
import { withTimeLimit } from './companion/starting';
import { phoneRouter } from './rooms/router';
import { proxyPhoneChange } from './sync/changes';
import { hasLocalFull } from './sync/localServer';

/** Whether the user's server holds the messages that are asked for. */
const isServedByServer = async (path: string, method = 'GET') =>
  method === 'GET' &&
  /^(\/threads\/[^/]+\/events|\/conversation\/log)([?#]|$)/.test(path) &&
  isLocalChat(requestSession(path)) &&
  hasLocalFull();

async function answer(path: string, init: RequestInit): Promise<Response | null> {
  const changed = await proxyPhoneChange(path, init);
  if (changed) return changed;
  return (await isServedByServer(path, init.method)) ? null : phoneRouter(path, init);
}

const readMs = 20_000;
const changeMs = 120_000;
/** The companion takes in the whole file before it answers. */
const fileMs = 600_000;

function limitOf({ method = 'GET', body }: RequestInit): number {
  if (method === 'GET') return readMs;
  return typeof body === 'string' && body.includes(phoneFilePrefix) ? fileMs : changeMs;
}

/** Handles a request about a chat that the phone bridges; null passes it on to the current server. */
export const answerForPhone = (path: string, init: RequestInit): Promise<Response | null> =>
  withTimeLimit(answer(path, init), limitOf(init));
