import { post } from '~/core/api/call';
import {
  type AppliedSettings,
  applyPhoneSettings,
  canApplyPhoneSettings,
  phoneCopyNow,
} from '~/core/phone/companion/settings';
import { oneAtATime } from '~/lib/async/oneAtATime';
import { nowSeconds } from '~/lib/time';
import { changeLedger } from './ledger';
import { fetchLocalChats, hasLocalChats, hasLocalSettings } from './localServer';
import { fetchLocalSettings, type LocalSettings, localSettings } from './localSettings';
import { localSettingsPayload } from './settingsPayload';

const serverChats = async () => ((await hasLocalChats()) ? (await fetchLocalChats()).chats : []);

async function push(given?: LocalSettings): Promise<AppliedSettings | null> {
  if (!(await canApplyPhoneSettings()) || !(await hasLocalSettings())) return null;
  const [settings, chats] = await Promise.all([given ?? fetchLocalSettings(), serverChats()]);
  return applyPhoneSettings(localSettingsPayload(chats, settings, changeLedger(), nowSeconds()));
}

/** Pushes the server's settings for the phone's chats to the companion. Calls during a push cause one more push. */
export const pushPhoneSettings = oneAtATime((given?: LocalSettings) => push(given).catch(() => null));

/** The settings to change; null resets one. */
export type LocalSettingsChange = {
  [Field in 'leaves_phone' | 'history_days' | 'trash_days' | 'backup' | 'apply_to_networks']?:
    | LocalSettings[Field]
    | null;
} & { network_exceptions?: Record<string, boolean | null> };

/** Saves settings for the phone's chats on the server, and pushes them to the companion. */
export async function saveLocalSettings(change: LocalSettingsChange): Promise<LocalSettings> {
  const settings = await post('/local/settings', change, localSettings);
  void pushPhoneSettings(settings);
  if ('leaves_phone' in change) phoneCopyNow();
  return settings;
}
