import * as v from 'valibot';
import { deviceServerLog } from '~/core/native/deviceServer';
import { firstOf, logTime, sendToDeviceLog } from '~/core/net/requestLog';
import { currentServerBase } from '~/core/servers/serverBase';
import { flag, text, validItems } from '~/lib/data/fields';
import { storedStore } from '~/lib/store';
import { collapseSpaces } from '~/lib/text';

const keptEntries = 40;
const lateMs = 10_000;
const valueLength = 120;
const describedFields = 4;

/** `server` is the one that was current then: no other learns of it. */
const entry = v.object({ at: v.number(), line: v.string(), server: text, sent: flag });

/** What the user did with the media controls, and what came of it. */
type TrailEntry = v.InferOutput<typeof entry>;

const trail = storedStore('mivora.mediaTrail', validItems(entry), []);

const trailLine = ({ at, line }: TrailEntry) => `${logTime(at)} media: ${line}`;

const sending = new Set<string>();

async function sendTrail(server: string): Promise<void> {
  const entries = trail.get().filter((one) => one.server === server && !one.sent);
  if (sending.has(server) || !entries.length) return;
  sending.add(server);
  const taken = await sendToDeviceLog(server, 'media', entries.map(trailLine));
  sending.delete(server);
  if (!taken) return;
  const wasSent = (one: TrailEntry) =>
    entries.some(({ at, line }) => one.server === server && one.at === at && one.line === line);
  trail.set((all) => all.map((one) => (wasSent(one) ? { ...one, sent: true } : one)));
  await sendTrail(server);
}

const flushTrail = () => new Set(trail.get().map(({ server }) => server)).forEach((server) => void sendTrail(server));

export function addTrail(line: string, at = Date.now(), server = currentServerBase()): void {
  trail.set((all) => [...all, { at, line: collapseSpaces(line), server, sent: false }].slice(-keptEntries));
  flushTrail();
}

/** A media control was pressed and nothing was sent for it. */
export const logSilentTap = (tap: string, why: string, at?: number) => addTrail(`tap ${tap} sent nothing: ${why}`, at);

const watchedPaths = ['/music', '/music/radio', '/music/brainz', '/podcasts/show'];

function describeRequest(name: string, body: unknown): string {
  const { action, changed_at: _, ...fields } = { ...(body as Record<string, unknown> | undefined) };
  const described = Object.entries(fields)
    .filter(([, value]) => ['string', 'number', 'boolean'].includes(typeof value))
    .slice(0, describedFields)
    .map(([field, value]) => `${field}=${firstOf(String(value), valueLength)}`);
  return ['POST', name, ...(typeof action === 'string' ? [action] : []), ...described].join(' ');
}

/** Tracks a tap on a media control, logging a late or missing response. */
export function watchRequest(path: string, body: unknown, server = currentServerBase()) {
  const name = path.split('?')[0] ?? '';
  if (!watchedPaths.includes(name)) return undefined;
  const request = describeRequest(name, body);
  const since = Date.now();
  const add = (outcome: string) => addTrail(`${request} → ${outcome}`, Date.now(), server);
  const seconds = () => Math.round((Date.now() - since) / 1000);
  let late = false;
  const timer = setTimeout(() => {
    late = true;
    add(`no answer in ${lateMs / 1000} s yet`);
  }, lateMs);
  return {
    answered() {
      clearTimeout(timer);
      if (late) add(`answered after ${seconds()} s`);
    },
    failed(why: string) {
      clearTimeout(timer);
      add(`not sent: ${why} (after ${seconds()} s)`);
    },
  };
}

/** Parses a line of the shell's own trail; undefined if it doesn't match. */
function parseTrailLine(text: string): { at: number; line: string }[] {
  const [, day, time, line] = /^(\d{4}-\d\d-\d\d) (\d\d:\d\d:\d\d) media: (.*)$/.exec(text) ?? [];
  const at = Date.parse(`${day}T${time}`);
  return line && !Number.isNaN(at) ? [{ at, line }] : [];
}

const lastTaps = 3;
const tapsBackMs = 600_000;
const tapsAheadMs = 60_000;

/** What the user did last with a server's media controls, in words for an agent there that is asked about media. */
export async function lastTapsNote(base: string, now = Date.now()): Promise<string> {
  flushTrail();
  const fromShell = (await deviceServerLog('media')).flatMap(parseTrailLine);
  const own = trail.get().filter(({ server }) => server === base);
  const taps = [...own, ...fromShell]
    .filter(({ at }) => at >= now - tapsBackMs && at <= now + tapsAheadMs)
    .sort((one, other) => one.at - other.at)
    .slice(-lastTaps)
    .map(({ at, line }) => `${logTime(at).slice(11, 16)} ${line}`);
  return taps.length ? `(Last taps: ${taps.join('; ')}.)` : '';
}
