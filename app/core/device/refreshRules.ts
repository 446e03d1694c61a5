import { get } from '~/core/api/call';
import { statusOf } from '~/core/net/apiError';
import { isPaired } from '~/core/pairing/pairings';
import { currentServerBase } from '~/core/pairing/serverBase';
import { deviceRulesAnswer, readDeviceRules, setDeviceRules } from './rules';

/** Fetches this device's rules from the current server. On failure the existing rules stay. */
export async function refreshDeviceRules(): Promise<void> {
  if (!isPaired()) return;
  const base = currentServerBase();
  const before = readDeviceRules();
  const answer = await get('/device/rules', deviceRulesAnswer).catch((error) =>
    statusOf(error) === 404 ? null : undefined,
  );
  // Meanwhile the current server may have changed, or the user the rules.
  if (answer !== undefined && base === currentServerBase() && readDeviceRules() === before)
    setDeviceRules(base, answer);
}
