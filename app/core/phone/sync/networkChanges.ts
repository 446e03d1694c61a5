/*
 * Carries changes made in a network's own app from the companion's events to the current server.
 * `mirrorNetworkChanges` subscribes once; an event that fits the schema goes to `mirrorChange`,
 * which has `networkChangeRequest` build the request, sends it and then notes the change in the
 * ledger. Event times are in milliseconds, those in request bodies in whole seconds. Failures are
 * swallowed, so one failed change doesn't stop the next.
 */
import * as v from 'valibot';
import { isLocalChat } from '~/core/model/ids';
import { save } from '~/core/net/call';
import { serverHasFlag } from '~/core/net/features/features';
import { serverTime } from '~/core/net/routing/serverClock';
import { followCompanion } from '~/core/phone/companion/bridges';
import { canApplyPhoneSettings } from '~/core/phone/companion/settings';
import { localChatNetwork } from '~/core/phone/rooms/roomIds';
import { currentServerBase } from '~/core/servers/serverBase';
import { orNull } from '~/lib/data/fields';
import { ledgerFields, noteChange } from './ledger';
import { hasLocalSettings } from './localServer';
import { fetchLocalSettings, type LocalSettings, takesChanges } from './localSettings';

const networkChange = v.object({
  kind: v.literal('network_state'),
  chat: v.pipe(v.string(), v.check(isLocalChat)),
  field: v.picklist(ledgerFields),
  value: v.pipe(v.unknown(), v.transform(Boolean)),
  /** Milliseconds, like `ts`; null without an end. */
  until: orNull(v.number()),
  ts: v.number(),
});

/** A change that was made in a network's own app. */
export type NetworkChange = Omit<v.InferOutput<typeof networkChange>, 'kind'>;

const inSeconds = (ms: number) => Math.floor(ms / 1000);

/** Converts the change to a server request; null if there is none. `now` is in ms. */
export function networkChangeRequest(
  { chat: session, field, value, until, ts }: NetworkChange,
  settings: LocalSettings,
  now: number,
): { path: string; body: { session: string; [field: string]: unknown } } | null {
  if (!takesChanges(settings, localChatNetwork(session))) return null;
  const made = { session, changed_at: inSeconds(ts) };
  switch (field) {
    case 'muted': {
      if (!value) return { path: '/session/mute', body: { ...made, muted: false } };
      // Unmuting has already returned, so this drops only mutes. An end equal to `now` counts as
      // over: `until` 10000 at `now` 10000 gives null.
      if (until !== null && until <= now) return null;
      const end = until === null ? {} : { until: inSeconds(until) };
      return { path: '/session/mute', body: { ...made, muted: true, ...end } };
    }
    case 'archived':
      return { path: '/session/archive', body: { ...made, archived: value } };
    case 'pinned':
      return { path: '/session/mark', body: { ...made, top: value } };
    case 'marked_unread':
      return { path: '/session/mark', body: { ...made, unread: value } };
  }
}

async function mirrorChange(change: NetworkChange): Promise<void> {
  if (!serverHasFlag(currentServerBase(), 'mute') || !(await hasLocalSettings())) return;
  const request = networkChangeRequest(change, await fetchLocalSettings(), serverTime());
  if (!request) return;
  await save(request.path, request.body);
  // Reached only after the save has succeeded, so a failed request leaves no time in the ledger.
  // `ts` stays in milliseconds here: 7900 is noted as such, but sent as `changed_at` 7.
  noteChange(change.chat, change.field, change.ts);
}

let started = false;

/** Reports changes made in the networks' own apps to the server, for the life of the page. */
export async function mirrorNetworkChanges(): Promise<void> {
  if (started) return;
  // Set before the first await, so that a second call made meanwhile returns instead of
  // subscribing again.
  started = true;
  if (!(await canApplyPhoneSettings())) return;
  const hear = (event: unknown) => {
    const change = v.safeParse(networkChange, event);
    if (change.success) mirrorChange(change.output).catch(() => {});
  };
  await followCompanion(hear).catch(() => {});
}
