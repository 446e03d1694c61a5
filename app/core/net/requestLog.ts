import * as v from 'valibot';
import { authHeadersFor } from '~/core/servers/pairings';
import { isSafeBase, normalizeBase } from '~/core/servers/serverBase';
import { validEntries, validItems } from '~/lib/data/fields';
import { storedStore } from '~/lib/store';
import { cut } from '~/lib/text';
import { jsonPost, timedFetch } from './timedFetch';

const two = (part: number) => String(part).padStart(2, '0');

/** The timestamp that starts a log line, in local time. */
export function logTime(at: number): string {
  const time = new Date(at);
  const day = [time.getFullYear(), two(time.getMonth() + 1), two(time.getDate())].join('-');
  return `${day} ${[time.getHours(), time.getMinutes(), time.getSeconds()].map(two).join(':')}`;
}

/** The first characters of a text, followed by "…" when there are more. */
export const firstOf = (text: string, limit: number) => (text.length > limit ? `${cut(text, limit)}…` : text);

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

const keptLines = 60;
const errorLength = 200;

const run = v.object({ error: v.string(), first: v.number(), count: v.number() });

/** Consecutive failures of one route with the same error. */
type Run = v.InferOutput<typeof run>;

const runs = storedStore('mivora.connectionRuns', validEntries(run), {});
const waiting = storedStore('mivora.connectionLog', validEntries(validItems(v.string())), {});

/**
 * A path's label in the log, so that each kind of request is one route. Only the words of the server's own paths stay:
 * an id may be a phone number or an email address.
 */
export function routeLabel(path: string): string {
  const name = path.split('?')[0] ?? '';
  const parts = name.split('/').map((part) => (/^[a-z-]*$/.test(part) ? part : ':id'));
  return name.endsWith('/events') ? 'events' : `rest ${parts.join('/')}`;
}

function duration(ms: number): string {
  const seconds = Math.max(0, Math.floor(ms / 1000));
  const minutes = Math.floor(seconds / 60);
  if (minutes < 1) return `${seconds}s`;
  return minutes < 60 ? `${minutes}m ${seconds % 60}s` : `${Math.floor(minutes / 60)}h ${minutes % 60}m`;
}

const summary = ({ error, first, count }: Run, now: number) =>
  `${error}${count > 1 ? ` ×${count}` : ''} over ${duration(now - first)}`;

/** Folds in a request's outcome (no error means success). Returns the current run of failures and what to log. */
function runStep(route: string, open: Run | undefined, error: string | undefined, now: number) {
  if (error === undefined) {
    return { run: undefined, lines: open ? [`${route} good again: ${summary(open, now)}`] : [] };
  }
  if (open?.error === error) return { run: { ...open, count: open.count + 1 }, lines: [] };
  const ended = open ? [`${route}: ${summary(open, now)}; now another failure`] : [];
  return { run: { error, first: now, count: 1 }, lines: [...ended, `${route} failing: ${error}`] };
}

function record(base: string, path: string, error: string | undefined, now: number): void {
  const route = routeLabel(path);
  const key = `${base} ${route}`;
  const open = runs.get()[key];
  if (!open && error === undefined) return;
  const step = runStep(`${route} to ${base}`, open, error, now);
  runs.set(({ [key]: _, ...others }) => (step.run ? { ...others, [key]: step.run } : others));
  if (!step.lines.length) return;
  const lines = step.lines.map((line) => `${logTime(now)} web connection: ${line}`);
  waiting.set((all) => ({ ...all, [base]: [...(all[base] ?? []), ...lines].slice(-keptLines) }));
}

/** A server that takes no report must not have a request of this log open all the time. */
const retryMs = 60_000;
const sending = new Set<string>();

/** Lines about a server are queued until it responds again, so it learns of its own outage. */
async function sendWaiting(base: string): Promise<void> {
  const lines = waiting.get()[base];
  if (!lines?.length || sending.has(base)) return;
  sending.add(base);
  const taken = await sendToDeviceLog(base, 'connection', lines);
  if (!taken) return void setTimeout(() => sending.delete(base), retryMs);
  sending.delete(base);
  waiting.set(({ [base]: now = [], ...others }) => {
    const added = now.slice(now.lastIndexOf(lines.at(-1) ?? '') + 1);
    return added.length ? { ...others, [base]: added } : others;
  });
}

/** Requests cancelled by the page unloading are not an outage. */
let leaving = false;

/** Starts tracking whether the page is unloading. */
export function watchPageUnload(): void {
  for (const event of ['pagehide', 'beforeunload']) globalThis.addEventListener?.(event, () => (leaving = true));
  globalThis.addEventListener?.('pageshow', () => (leaving = false));
}

export function recordFailure(base: string, path: string, why: string, now = Date.now()): void {
  if (leaving) return;
  const error = why.trim().replace(/[\r\n]+/g, ' ');
  record(base, path, firstOf(error || 'failed', errorLength), now);
}

export function recordSuccess(base: string, path: string, now = Date.now()): void {
  record(base, path, undefined, now);
  void sendWaiting(base);
}
