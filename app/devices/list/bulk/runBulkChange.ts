/*
 * Runs one bulk change over the selected devices and sums up the outcome in a single note or
 * error. It first drops the devices that the change must not reach, then sends the rest through
 * the page's action, and afterwards reloads the list. A failing device does not stop the others,
 * because failures are gathered as outcomes and turned into text.
 */
import type { DeviceEntry } from '~/core/api/devices/devices';
import { refreshDeviceRules } from '~/core/device/refreshRules';
import { errorText } from '~/core/net/apiError';
import { translate } from '~/i18n/runtime';
import { settleFew } from '~/lib/async/settleFew';
import type { Action } from '~/lib/async/useAction';
import type { BulkChange } from './bulkChanges';

interface BulkDeps {
  list: { reload: () => void };
  action: Pick<Action, 'run' | 'setNote' | 'setError'>;
  self: string;
  /**
   * When set, a changed rule on the own device does not refresh the rules held here.
   */
  server?: string;
}

/** Sends one request per device, a few at a time. Returns a line for each device that failed. */
async function sendToAll(targets: DeviceEntry[], send: (id: string) => Promise<unknown>): Promise<string[]> {
  const outcomes = await settleFew(targets, ({ id }) => send(id));
  // Outcomes are matched to devices by index, so they must come in the order of `targets`. An
  // empty array makes `flatMap` drop the devices that succeeded.
  return targets.flatMap(({ name }, at) => {
    const outcome = outcomes[at];
    return outcome?.status === 'rejected' ? `${name}: ${errorText(outcome.reason)}` : [];
  });
}

/** Applies a change to the selected devices and reports the outcome in the page's note. Resolves to whether it ran. */
export async function runBulkChange(
  { list, action, self, server }: BulkDeps,
  { what, send }: Pick<BulkChange, 'what' | 'send'>,
  to: string,
  selected: DeviceEntry[],
): Promise<boolean> {
  const skipsSelf = what === 'revoke' && selected.some(({ id }) => id === self);
  // Leaves out the own device when revoking, and the device to be followed when following, as it
  // cannot follow itself.
  const targets = selected.filter(({ id }) => !(skipsSelf && id === self) && !(what === 'follow' && id === to));
  const count = targets.length;
  // Nothing is sent and the action never starts. Revoking just the own device explains itself with
  // an error, while following with just the followed device selected ends silently.
  if (count === 0) {
    if (skipsSelf) action.setError(translate('devices.bulkSkipSelf'));
    return false;
  }

  return action.run('bulk', async () => {
    action.setNote(translate('devices.bulkWorking', { count }));
    const failures = await sendToAll(targets, (id) => send(id, to));
    // Reloads after failures too, since the other devices may have changed.
    list.reload();
    const changesRules = what === 'kind' || what.startsWith('rule:');
    if (changesRules && !server && targets.some(({ id }) => id === self)) void refreshDeviceRules();

    const skipped = skipsSelf ? ` ${translate('devices.bulkSkipSelf')}` : '';
    if (failures.length === 0) return action.setNote(translate('devices.bulkDone', { count }) + skipped);
    // With 7 devices and 1 failure, `done` is 6 and `count` is 7.
    const partial = { done: count - failures.length, count, why: failures.join('; ') };
    action.setError(translate('devices.bulkPartial', partial) + skipped);
  });
}
