import { isLocalChat, isPhoneSession } from '~/core/model/ids';
import { phoneBridgesBase } from '~/core/net/request';
import type { RequestSubject } from '~/core/net/requestHooks';
import { currentServerBase } from '~/core/servers/serverBase';
import { isRecord } from '~/lib/data/records';
import { decoded } from '~/lib/text';
import { serviceServerFor } from './serviceServers';
import { serverOf } from './threadServers';

/** The thread that a request is about, empty when it is about none. */
export function requestSession(path: string, body?: unknown): string {
  const inPath = decoded(/^\/threads\/([^/?#]+)/.exec(path)?.[1] ?? '');
  const inQuery = new URLSearchParams(/\?([^#]*)/.exec(path)?.[1]).get('session');
  const inBody = isRecord(body) && typeof body.session === 'string' ? body.session : '';
  return inPath || inQuery || inBody;
}

/** Reads that the phone serves for its own chats, whose changes go to the server. */
const readsMessages = (path: string) => /^(\/threads\/|\/conversation(\/log)?([?#]|$))/.test(path);

/** The server that a request is for: its address, or the phone's marker. */
export function requestServer(path: string, body?: unknown, about: RequestSubject = {}): string {
  const session = about.session ?? requestSession(path, body);
  if (!session) return serviceServerFor(path, about.service) ?? currentServerBase();
  if (isPhoneSession(session) || (isLocalChat(session) && readsMessages(path))) return phoneBridgesBase;
  return serverOf(session);
}

/** A server's path as a full address on the given server, else on the current one; any other text stays as it is. */
export const urlAt = (path: string, server?: string | null) =>
  path.startsWith('/') ? (server ?? currentServerBase()) + path : path;

/** The full address of a path on the server that holds the thread. */
export const serverUrl = (path: string, session = '') => urlAt(path, serverOf(session));
