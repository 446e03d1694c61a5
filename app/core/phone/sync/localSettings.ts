import * as v from 'valibot';
import { get } from '~/core/api/call';
import { flag, list, maybe, number, record, text, texts } from '~/lib/data/fields';

const option = v.object({ id: v.string(), available: flag, ...texts('why', 'explain') });
const days = maybe(v.object({ min: maybe(v.number()), max: maybe(v.number()), explain: text }));

export const localSettings = v.object({
  /** What leaves the phone: "settings", "encrypted", "full" or another word. */
  leaves_phone: maybe(v.string()),
  /** How many days of an encrypted copy begin with, and how long it keeps what was deleted. */
  history_days: maybe(v.number()),
  trash_days: maybe(v.number()),
  /** Where the nightly backup goes. */
  backup: text,
  /** Present where the server offers the encrypted copy. */
  matrix: maybe(v.object({ user_id: text })),
  choosable: v.fallback(
    v.object({
      leaves_phone: list(option),
      history_days: days,
      trash_days: days,
      backup: list(option),
      networks: list(v.object({ id: v.string(), name: text })),
    }),
    { leaves_phone: [], history_days: undefined, trash_days: undefined, backup: [], networks: [] },
  ),
  /** Whether changes are passed on to the networks, with per-network exceptions. */
  apply_to_networks: maybe(v.boolean()),
  network_exceptions: record(v.boolean()),
  defaults: maybe(v.object({ names: maybe(v.boolean()) })),
  /** How many messages a change has deleted from the server. */
  purged: maybe(v.object({ messages: number })),
});

/** The server's settings for the phone's own chats. */
export type LocalSettings = v.InferOutput<typeof localSettings>;

export const fetchLocalSettings = (signal?: AbortSignal) => get('/local/settings', localSettings, signal);

/** Whether changes travel between this app and a network. */
export const takesChanges = (
  { network_exceptions: exceptions, apply_to_networks: all }: LocalSettings,
  network: string,
) => exceptions[network] ?? all !== false;
