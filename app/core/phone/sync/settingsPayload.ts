/*
 * Turns the server's chats, its settings and the ledger's change times into the one object that
 * the companion is given. `localSettingsPayload` picks the chats and `chatPayload` converts each,
 * with `isMuted` and `quietOf` reading the `until` values. It does no I/O and takes the time as an
 * argument.
 */
import { isLocalChat } from '~/core/sessions/ids';
import type { ChangeTimes } from './ledger';
import type { ServerLocalChat } from './localServer';
import type { LocalSettings } from './localSettings';

type ChatSettings = ServerLocalChat['settings'];

const untilOf = (value: unknown): unknown => (value as { until?: unknown } | null)?.until;

function isMuted({ muted, speech_own: own, speech }: ChatSettings, now: number): boolean {
  // Only an absent `muted` falls back to the chat's own speech setting; null means not muted.
  if (muted === undefined) return own === true && speech === 'quiet';
  const until = untilOf(muted);
  return until === null || (typeof until === 'number' && until > now);
}

function quietOf(quiet: unknown): boolean | number {
  const until = untilOf(quiet);
  // A numeric end is passed on even if it is past: 9.5 becomes 9. `{ until: null }` becomes true.
  return typeof until === 'number' ? Math.floor(until) : Boolean(quiet);
}

/** A chat's settings in the companion's format, with their change times where known. */
function chatPayload(settings: ChatSettings, changed: ChangeTimes = {}, now: number) {
  // Without times, `ts` and `changed` are left out; otherwise `ts` is the newest, so 7000 and 9000
  // give 9000.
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
export function localSettingsPayload(
  chats: ServerLocalChat[],
  settings: LocalSettings,
  ledger: Record<string, ChangeTimes>,
  now: number,
) {
  const { leaves_phone: leaves, history_days: history, trash_days: trash, defaults } = settings;
  const own = chats.filter(({ id, gone, mine }) => isLocalChat(id) && !gone && mine);
  // Zero or null days are still passed on; only undefined ones are left out.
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
