import { get } from '~/core/api/call';
import { statusOf } from '~/core/net/apiError';
import { isPaired } from '~/core/pairing/pairings';
import { currentServerBase } from '~/core/pairing/serverBase';
import { deviceRulesAnswer, setDeviceRules } from './rules';

/** Asks the current server for this device's rules. A failure keeps the ones that hold. */
export async function refreshDeviceRules(): Promise<void> {
  if (!isPaired()) return;
  const base = currentServerBase();
  const answer = await get('/device/rules', deviceRulesAnswer).catch((error) =>
    statusOf(error) === 404 ? null : undefined,
  );
  // Another server may have become the current one meanwhile: these are not its rules.
  if (answer !== undefined && base === currentServerBase()) setDeviceRules(base, answer);
}
