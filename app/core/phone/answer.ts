import { requestSession } from '~/core/net/routing/route';
import { isLocalChat } from '~/core/sessions/ids';
import { phoneRouter } from './rooms/router';
import { proxyPhoneChange } from './sync/changes';
import { hasLocalFull } from './sync/localServer';

/** Whether the user's server holds the messages that are asked for. */
const isServedByServer = async (path: string, method = 'GET') =>
  method === 'GET' &&
  /^(\/threads\/[^/]+\/events|\/conversation\/log)([?#]|$)/.test(path) &&
  isLocalChat(requestSession(path)) &&
  hasLocalFull();

/** Handles a request about a chat that the phone bridges; null passes it on to the current server. */
export async function answerForPhone(path: string, init: RequestInit): Promise<Response | null> {
  const changed = await proxyPhoneChange(path, init);
  if (changed) return changed;
  return (await isServedByServer(path, init.method)) ? null : phoneRouter(path, init);
}
