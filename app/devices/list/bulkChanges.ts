/*
 * Offers the changes that can be made to several devices at once and carries out the chosen one.
 * `bulkChanges` builds the choices from what the server offers and the devices report, and
 * `runBulkChange` sends the chosen one to each target and words the outcome. Most changes go
 * through `changeDevice`, which sends the request first and then notes the changed fields for the
 * server's list, so a refused request leaves no note. A description of the change and the request
 * itself are therefore passed side by side and must agree.
 */
import {
  type DeviceEntry,
  pauseDevice,
  revokeDevice,
  saveDeviceRules,
  setDeviceKind,
  setFollowedPhones,
} from '~/core/api/devices/devices';
import { errorText } from '~/core/model/apiError';
import { refreshDeviceRules } from '~/core/native/rules';
import { type Translate, translate } from '~/i18n/runtime';
import { settleFew } from '~/lib/async/oneAtATime';
import type { Action } from '~/lib/async/useAction';
import type { Id } from '~/lib/data/fields';
import { changeDevice, noteRevoked } from './changedDevices';
import { changeRole, changeStage, withFollowed, withKind, withRole, withRule } from './deviceChanges';
import { deviceRoles, kindLabel, offeredKinds, roleLabel, ruleLabel, ruleValueLabel } from './deviceLabels';
import type { Devices } from './useDevices';

/** A change that can be applied to several devices. */
export interface BulkChange {
  /** "role", "kind", "pause", "follow", "stage", "revoke", or "rule:" and a rule's id. */
  what: string;
  label: string;
  /**
   * Values are strings whatever they stand for, and `send` converts them back. An empty list means
   * that the change takes no value.
   */
  choices: { value: string; label: string }[];
  /** Makes the change on one device; `to` is the value of one of the choices. */
  send: (device: DeviceEntry, to: string) => Promise<unknown>;
}

/**
 * A rule is offered if it is not marked `pairing`, has choices, and at least one listed device
 * reports it. Its values are written as JSON to keep their type: the number 5 becomes "5" and is
 * parsed back to 5, while the string "5" keeps its quotes. Null stays out of the choices, being
 * the value for a reset.
 */
function ruleChanges(t: Translate, { rows, rules, server }: Devices): BulkChange[] {
  return (rules?.table ?? [])
    .filter(({ id, pairing, choices }) => !pairing && choices.length > 0 && rows.some((row) => row.rules?.[id]))
    .map((rule) => ({
      what: `rule:${rule.id}`,
      label: ruleLabel(t, rule),
      choices: [
        ...rule.choices
          .filter((value) => value !== null)
          .map((value) => ({ value: JSON.stringify(value), label: ruleValueLabel(t, value) })),
        { value: '', label: t('devices.bulkReset') },
      ],
      send: (device, to) => {
        // Parsed once, so the noted change and the request carry the same value. For null,
        // `withRule` changes no field, because the default is known to the server and not here.
        const value = to ? JSON.parse(to) : null;
        return changeDevice(server, device, withRule(rule.id, value), () =>
          saveDeviceRules(device.id, { [rule.id]: value }, { server }),
        );
      },
    }));
}

/** The changes that the server supports, in the order in which they are offered. */
export function bulkChanges(t: Translate, devices: Devices) {
  const { rows, rules, offers, server } = devices;
  // Conditions that fail leave false in the list, and the last line filters it out.
  const changes: (BulkChange | false)[] = [
    offers.roles && {
      what: 'role',
      label: t('devices.bulkRole'),
      choices: deviceRoles.map((value) => ({ value, label: roleLabel(t, value) })),
      // `changeRole` replaces the error of a 409 answer with a worded one, which then appears
      // beside the device's name in the report.
      send: (device, role) => changeDevice(server, device, withRole(role), () => changeRole(device.id, role, server)),
    },
    rows.some((row) => row.rules) && {
      what: 'kind',
      label: t('devices.bulkKind'),
      choices: [
        { value: '', label: t('devices.kindAsItSays') },
        ...offeredKinds(rules).map((value) => ({ value, label: kindLabel(t, value) })),
      ],
      // Both the noted change and the request take null for the kind that the device itself
      // reports, so the conversion has to be the same in both.
      send: (device, to) =>
        changeDevice(server, device, withKind(to || null), () => setDeviceKind(device.id, to || null, { server })),
    },
    {
      what: 'pause',
      label: t('devices.bulkPause'),
      choices: [
        { value: 'on', label: t('devices.valueOn') },
        { value: 'off', label: t('devices.valueOff') },
      ],
      // Touches `pause_here` alone. The undefined argument passes no list, and the devices that it
      // pauses for are not part of the noted change either.
      send: (device, to) =>
        changeDevice(
          server,
          device,
          () => ({ pause_here: to === 'on' }),
          () => pauseDevice(device.id, to === 'on', undefined, { server }),
        ),
    },
    offers.follow && {
      what: 'follow',
      label: t('devices.bulkFollow'),
      choices: [
        { value: '', label: t('devices.valueOff') },
        ...rows.map(({ id, name }) => ({ value: String(id), label: name })),
      ],
      send: (device, to) => {
        // Finds the original id again by its text, since an `Id` need not be a string while a
        // choice's value is. Sending `to` itself could change the id's type and make later strict
        // comparisons fail. A value that matches no row gives an empty list, which ends the
        // following.
        const followed = rows.map(({ id }) => id).filter((id) => String(id) === to);
        return changeDevice(server, device, withFollowed(followed), () =>
          setFollowedPhones(device.id, followed, { server }),
        );
      },
    },
    offers.stage && {
      what: 'stage',
      label: t('devices.bulkStage'),
      choices: [
        { value: 'off', label: t('devices.stageOff') },
        { value: 'always', label: t('devices.stageAuto') },
      ],
      // Narrows the string to the two choices offered here. `changeStage` also knows "stop", which
      // cannot be reached from a bulk change.
      send: (device, to) => changeStage(server, device, to === 'always' ? 'always' : 'off'),
    },
    ...ruleChanges(t, devices),
    {
      what: 'revoke',
      label: t('devices.revoke'),
      choices: [],
      // The device is taken out of the noted list after the server has answered, so a failed
      // revocation leaves it visible.
      send: async ({ id }) => {
        await revokeDevice(id, { server });
        noteRevoked(server, id);
      },
    },
  ];
  return changes.filter((change) => change !== false);
}

interface BulkDeps {
  readOn: () => void;
  action: Pick<Action, 'run' | 'setNote' | 'setError'>;
  /**
   * Compared strictly with the ids of the devices, so it must have the same type as they do.
   */
  self: Id;
}

/** Sends one request per device, a few at a time. Returns a line for each device that failed. */
async function sendToAll(targets: DeviceEntry[], send: (device: DeviceEntry) => Promise<unknown>): Promise<string[]> {
  const outcomes = await settleFew(targets, send);
  // Relies on the outcomes being in the order of `targets`. Devices that succeeded yield an empty
  // array, which `flatMap` drops.
  return targets.flatMap(({ name }, at) => {
    const outcome = outcomes[at];
    return outcome?.status === 'rejected'
      ? translate('common.labelled', { label: name, value: errorText(outcome.reason) })
      : [];
  });
}

/** Applies a change to the selected devices and reports the outcome in the page's note. Resolves to whether it ran. */
export async function runBulkChange(
  { readOn, action, self }: BulkDeps,
  { what, send }: Pick<BulkChange, 'what' | 'send'>,
  to: string,
  selected: DeviceEntry[],
): Promise<boolean> {
  const skipsSelf = what === 'revoke' && selected.some(({ id }) => id === self);
  // When revoking, the own device is left out. When following, the followed device is left out,
  // compared as text because `to` comes from a choice.
  const targets = selected.filter(({ id }) => !(skipsSelf && id === self) && !(what === 'follow' && String(id) === to));
  const count = targets.length;
  // With no target left, no request is sent and the result is false. An error is shown just when
  // the own device was the reason.
  if (count === 0) {
    if (skipsSelf) action.setError(translate('devices.bulkSkipSelf'));
    return false;
  }

  // The change is part of the action's name, for example "bulk:revoke" or "bulk:rule:" and the
  // rule's id.
  return action.run(`bulk:${what}`, async () => {
    action.setNote(translate('devices.bulkWorking', { count }));
    const failures = await sendToAll(targets, (device) => send(device, to));
    // Without a whole answer, a change may have been made or not.
    readOn();
    const changesRules = what === 'kind' || what.startsWith('rule:');
    // The rules in force on this device may have changed with it. The refresh is not awaited, so
    // the report does not wait for it.
    if (changesRules && targets.some(({ id }) => id === self)) void refreshDeviceRules();

    const skipped = skipsSelf ? ` ${translate('devices.bulkSkipSelf')}` : '';
    if (failures.length === 0) return action.setNote(translate('devices.bulkDone', { count }) + skipped);
    // Of 7 devices with 1 failure, 6 are reported as done, followed by the failed device's line.
    const partial = { done: count - failures.length, count, why: failures.join('; ') };
    action.setError(translate('devices.bulkPartial', partial) + skipped);
  });
}
