import { jsonPost } from '~/core/net/jsonPost';
import { timedFetch } from '~/core/net/timedFetch';
import { authHeadersFor } from '~/core/pairing/pairings';
import { isSafeBase, normalizeBase } from '~/core/pairing/serverBase';

const two = (part: number) => String(part).padStart(2, '0');

/** The timestamp that starts a log line, in local time. */
export function logTime(at: number): string {
  const time = new Date(at);
  const day = [time.getFullYear(), two(time.getMonth() + 1), two(time.getDate())].join('-');
  return `${day} ${[time.getHours(), time.getMinutes(), time.getSeconds()].map(two).join(':')}`;
}

/** The first characters of a text, followed by "…" when there are more. */
export const firstOf = (text: string, limit: number) => (text.length > limit ? `${text.slice(0, limit)}…` : text);

/**
 * Sends lines to a server's log, and returns whether it accepted them. Bypasses the request layer so that the log doesn't log
 * itself.
 */
export async function sendToDeviceLog(base: string, source: 'connection' | 'media', lines: string[]): Promise<boolean> {
  if (!isSafeBase(base)) return false;
  try {
    const url = `${normalizeBase(base)}/device/log`;
    const { ok } = await timedFetch(url, { ...jsonPost({ source, lines }, authHeadersFor(base)), limitMs: 20_000 });
    return ok;
  } catch {
    return false;
  }
}
