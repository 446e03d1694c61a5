import { currentServerBase } from '~/core/pairing/serverBase';
import { nowSeconds } from '~/lib/time';
import { serverHasFlag } from './features/features';
import { phoneBridgesBase } from './request';

const stamped = /^\/session\/(mute|archive|pin|mark|quiet|remind|tags|priority|issue|read)$/;

/**
 * Adds a timestamp to a thread change if the server supports it, so that the newest change wins instead of the last to
 * arrive.
 */
export function stampChangedAt(method: string, path: string, body: unknown, server: string | null): unknown {
  if (method !== 'POST' || !stamped.test(path)) return body;
  if (typeof body !== 'object' || body === null || Array.isArray(body) || 'changed_at' in body) return body;
  // Marking a thread as read is not a change; setting its read receipt mode is.
  if (path === '/session/read' && !('mode' in body)) return body;
  const base = server && server !== phoneBridgesBase ? server : currentServerBase();
  return serverHasFlag(base, 'mute') ? { ...body, changed_at: Math.floor(nowSeconds()) } : body;
}
