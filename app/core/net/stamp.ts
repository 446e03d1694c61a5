import { currentServerBase } from '~/core/pairing/serverBase';
import { nowSeconds } from '~/lib/time';
import { serverHasFlag } from './features/features';
import { phoneBridgesBase } from './request';

const stamped = /^\/session\/(mute|archive|pin|mark|quiet|remind|tags|priority|issue|read)$/;

/**
 * Adds to a change of a thread when it was made, where the server can use it: the newest change wins then, not the one
 * that arrives last.
 */
export function stampChangedAt(method: string, path: string, body: unknown, server: string | null): unknown {
  if (method !== 'POST' || !stamped.test(path)) return body;
  if (typeof body !== 'object' || body === null || Array.isArray(body) || 'changed_at' in body) return body;
  // Reading a thread is no change of it, choosing how reads are told is one.
  if (path === '/session/read' && !('mode' in body)) return body;
  const base = server && server !== phoneBridgesBase ? server : currentServerBase();
  return serverHasFlag(base, 'mute') ? { ...body, changed_at: Math.floor(nowSeconds()) } : body;
}
