import * as v from 'valibot';
import { isLocalChat } from '~/core/model/ids';
import { type CallOptions, get, recordAfter, save } from '~/core/net/call';
import { isSameServer } from '~/core/net/routing/byServer';
import { serverTime } from '~/core/net/routing/serverClock';
import {
  type AppliedSettings,
  applyPhoneSettings,
  canApplyPhoneSettings,
  phoneCopyNow,
} from '~/core/phone/companion/settings';
import { currentServerBase } from '~/core/servers/serverBase';
import { oneAtATime } from '~/lib/async/oneAtATime';
import { toError } from '~/lib/async/toError';
import { whenWorthRetry } from '~/lib/async/worthRetry';
import { flag, list, maybe, number, record, text, texts } from '~/lib/data/fields';
import { type ChangeTimes, changeLedger } from './ledger';
import { fetchLocalChats, hasLocalChats, hasLocalSettings, type ServerLocalChat } from './localServer';

const option = v.object({ id: v.string(), available: flag, ...texts('why', 'explain') });
const days = maybe(v.object({ min: maybe(v.number()), max: maybe(v.number()), explain: text }));

const localSettings = v.object({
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

export const fetchLocalSettings = (options?: CallOptions) => get('/local/settings', localSettings, options);

/** Whether changes travel between this app and a network. */
export const takesChanges = (
  { network_exceptions: exceptions, apply_to_networks: all }: LocalSettings,
  network: string,
) => exceptions[network] ?? all !== false;

type ChatSettings = ServerLocalChat['settings'];

const untilOf = (value: unknown): unknown => (value as { until?: unknown } | null)?.until;

function isMuted({ muted, speech_own: own, speech }: ChatSettings, now: number): boolean {
  if (muted === undefined) return own === true && speech === 'quiet';
  const until = untilOf(muted);
  return until === null || (typeof until === 'number' && until > now);
}

function quietOf(quiet: unknown): boolean | number {
  const until = untilOf(quiet);
  return typeof until === 'number' ? Math.floor(until) : Boolean(quiet);
}

/** A chat's settings in the companion's format, with their change times where known. */
function chatPayload(settings: ChatSettings, changed: ChangeTimes = {}, now: number) {
  const times = Object.values(changed);
  return {
    archived: settings.archived === true,
    quiet: quietOf(settings.quiet),
    muted: isMuted(settings, now),
    pinned: settings.top !== undefined && settings.top !== null,
    marked_unread: settings.marked_unread === true,
    read_mode: settings.read_receipts === 'reply' ? 'reply' : 'open',
    ...(times.length && { ts: Math.max(...times), changed: { ...changed } }),
  };
}

/** All that the companion needs to know of the phone's chats, as the server has it. `now` is in seconds. */
function localSettingsPayload(
  chats: ServerLocalChat[],
  settings: LocalSettings,
  ledger: Record<string, ChangeTimes>,
  now: number,
) {
  const { leaves_phone: leaves, history_days: history, trash_days: trash, defaults } = settings;
  const own = chats.filter(({ id, gone, mine }) => isLocalChat(id) && !gone && mine);
  return {
    chats: Object.fromEntries(own.map((chat) => [chat.id, chatPayload(chat.settings, ledger[chat.id], now)])),
    apply_to_networks: settings.apply_to_networks !== false,
    network_exceptions: { ...settings.network_exceptions },
    ...(leaves && { leaves_phone: leaves }),
    ...(history !== undefined && { history_days: history }),
    ...(trash !== undefined && { trash_days: trash }),
    ...(defaults?.names !== undefined && { names: defaults.names }),
  };
}

const serverChats = async () => ((await hasLocalChats()) ? (await fetchLocalChats()).chats : []);

async function push(given?: LocalSettings): Promise<AppliedSettings | null> {
  if (!(await canApplyPhoneSettings()) || !(await hasLocalSettings())) return null;
  const [settings, chats] = await Promise.all([given ?? fetchLocalSettings(), serverChats()]);
  return applyPhoneSettings(localSettingsPayload(chats, settings, changeLedger(), serverTime() / 1_000));
}

let stopWaiting = () => {};

/**
 * Pushes the server's settings for the phone's chats to the companion, and once more when a server that was away is back.
 * Calls during a push cause one more push.
 */
export const pushPhoneSettings = oneAtATime((given?: LocalSettings) => {
  stopWaiting();
  return push(given).catch((error) => {
    stopWaiting = whenWorthRetry(toError(error), () => void pushPhoneSettings().then(copyAsApplied));
    return null;
  });
});

/** Has the companion copy its chats to where the settings say, if it has them. */
const copyAsApplied = (applied: AppliedSettings | null) => applied && phoneCopyNow();

/** The settings to change; null resets one. */
export type LocalSettingsChange = {
  [Field in 'leaves_phone' | 'history_days' | 'trash_days' | 'backup' | 'apply_to_networks']?:
    | LocalSettings[Field]
    | null;
} & { network_exceptions?: Record<string, boolean | null> };

const withoutNulls = (values: object) =>
  Object.fromEntries(Object.entries(values).filter(([, value]) => value !== null));

/** The settings with a change made in them. What one is reset to, only the server knows. */
const withChange = (now: LocalSettings, { network_exceptions: exceptions, ...fields }: LocalSettingsChange) => ({
  ...now,
  ...withoutNulls(fields),
  network_exceptions: withoutNulls({ ...now.network_exceptions, ...exceptions }),
});

/** Saves settings for the phone's chats on a server. The companion gets those of the current one. */
export async function saveLocalSettings(change: LocalSettingsChange, server: string): Promise<LocalSettings> {
  const settings = await recordAfter(
    save('/local/settings', change, localSettings, { server }),
    ({ leaves_phone: leaves, choosable }) => leaves || choosable.leaves_phone.length,
    () => fetchLocalSettings({ server }),
    (now) => withChange(now, change),
  );
  if (!isSameServer(server, currentServerBase())) return settings;
  const pushing = pushPhoneSettings(settings);
  if ('leaves_phone' in change) void pushing.then(copyAsApplied);
  return settings;
}
