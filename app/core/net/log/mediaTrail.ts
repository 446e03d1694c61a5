/*
 * Keeps a stored trail of what happened with the media controls and passes it on to the current
 * server's log. `addTrail` is where entries come in, also those that `watchRequest` makes of late
 * or failed requests, and it starts `flushTrail`, which marks what the server has taken.
 * `lastTapsNote` merges the stored trail with the lines that the shell has logged.
 */
import * as v from 'valibot';
import { deviceServerLog } from '~/core/native/deviceServer';
import { currentServerBase } from '~/core/pairing/serverBase';
import { flag } from '~/lib/data/fields';
import { validItems } from '~/lib/data/schema';
import { storedStore } from '~/lib/store';
import { collapseSpaces } from '~/lib/text';
import { firstOf, logTime, sendToDeviceLog } from './deviceLog';

const keptEntries = 40;
const lateMs = 10_000;
const valueLength = 120;
const describedFields = 4;

const entry = v.object({ at: v.number(), line: v.string(), sent: flag });

/** What the user did with the media controls, and what came of it. */
type TrailEntry = v.InferOutput<typeof entry>;

const trail = storedStore('mivora.mediaTrail', validItems(entry), []);

const trailLine = ({ at, line }: TrailEntry) => `${logTime(at)} media: ${line}`;

let sending = false;

/**
 * After a success it calls itself, to send what was added during the wait; those calls had
 * returned early because of `sending`. After a refusal the entries stay unsent until the next
 * call.
 */
async function flushTrail(): Promise<void> {
  const base = currentServerBase();
  const entries = trail.get().filter(({ sent }) => !sent);
  if (sending || !base || !entries.length) return;
  sending = true;
  const taken = await sendToDeviceLog(base, 'media', entries.map(trailLine));
  sending = false;
  if (!taken) return;
  // Matched by time and text, not by position, as the trail may have grown or lost its oldest
  // entries during the wait.
  const wasSent = ({ at, line }: TrailEntry) => entries.some((sent) => sent.at === at && sent.line === line);
  trail.set((all) => all.map((one) => (wasSent(one) ? { ...one, sent: true } : one)));
  await flushTrail();
}

export function addTrail(line: string, at = Date.now()): void {
  // The oldest entries beyond 40 are dropped, sent or not.
  trail.set((all) => [...all, { at, line: collapseSpaces(line), sent: false }].slice(-keptEntries));
  void flushTrail();
}

/** A media control was pressed and nothing was sent for it. */
export const logSilentTap = (tap: string, why: string, at?: number) => addTrail(`tap ${tap} sent nothing: ${why}`, at);

const watchedPaths = ['/music', '/music/radio', '/music/brainz', '/podcasts/show'];

/**
 * A body of `{ action: 'play', id: 7, changed_at: 1 }` for `/music` becomes `POST /music play
 * id=7`. Lists, objects and null are left out.
 */
function describeRequest(name: string, body: unknown): string {
  const { action, changed_at: _, ...fields } = { ...(body as Record<string, unknown> | undefined) };
  const described = Object.entries(fields)
    .filter(([, value]) => ['string', 'number', 'boolean'].includes(typeof value))
    .slice(0, describedFields)
    .map(([field, value]) => `${field}=${firstOf(String(value), valueLength)}`);
  return ['POST', name, ...(typeof action === 'string' ? [action] : []), ...described].join(' ');
}

/** Tracks a tap on a media control, logging a late or missing response. */
export function watchRequest(path: string, body: unknown) {
  const name = path.split('?')[0] ?? '';
  if (!watchedPaths.includes(name)) return undefined;
  const request = describeRequest(name, body);
  const since = Date.now();
  const seconds = () => Math.round((Date.now() - since) / 1000);
  let late = false;
  // An answer within 10 s clears this timer and leaves no entry.
  const timer = setTimeout(() => {
    late = true;
    addTrail(`${request} → no answer in ${lateMs / 1000} s yet`);
  }, lateMs);
  return {
    answered() {
      clearTimeout(timer);
      if (late) addTrail(`${request} → answered after ${seconds()} s`);
    },
    failed(why: string) {
      clearTimeout(timer);
      addTrail(`${request} → not sent: ${why} (after ${seconds()} s)`);
    },
  };
}

/** Parses a line of the shell's own trail; undefined if it doesn't match. */
function parseTrailLine(text: string): { at: number; line: string }[] {
  // Without a zone, `Date.parse` reads the text as local time, which is how `logTime` writes it.
  // No match gives NaN and so an empty list.
  const [, day, time, line] = /^(\d{4}-\d\d-\d\d) (\d\d:\d\d:\d\d) media: (.*)$/.exec(text) ?? [];
  const at = Date.parse(`${day}T${time}`);
  return line && !Number.isNaN(at) ? [{ at, line }] : [];
}

const lastTaps = 3;
const tapsBackMs = 600_000;
const tapsAheadMs = 60_000;

/** What the user did last with the media controls, in words for an agent that is asked about media. */
export async function lastTapsNote(now = Date.now()): Promise<string> {
  void flushTrail();
  const fromShell = (await deviceServerLog('media')).flatMap(parseTrailLine);
  // Sorted before the cut, because the two sources are merely joined. Characters 11 to 16 of
  // `2024-05-01 14:03:09` are `14:03`.
  const taps = [...trail.get(), ...fromShell]
    .filter(({ at }) => at >= now - tapsBackMs && at <= now + tapsAheadMs)
    .sort((one, other) => one.at - other.at)
    .slice(-lastTaps)
    .map(({ at, line }) => `${logTime(at).slice(11, 16)} ${line}`);
  return taps.length ? `(Last taps: ${taps.join('; ')}.)` : '';
}
