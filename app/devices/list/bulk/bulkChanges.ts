/*
 * Builds the list of changes that can be made to several devices at once, each with its label, its
 * choices and the request that carries it out. An entry is offered depending on the server's
 * `offers`, on the rules that the listed devices report, or unconditionally, as with pausing and
 * revoking. Choices are plain strings, so each `send` turns the chosen string back into what its
 * API call takes. `send` handles one device and lets a rejection through, leaving it to the caller
 * to go over the devices and collect failures.
 */
import {
  type DeviceEntry,
  pauseDevice,
  revokeDevice,
  saveDeviceRules,
  setDeviceKind,
  setFollowedPhones,
} from '~/core/api/devices/devices';
import { setDeviceStageAuto } from '~/core/api/devices/stage';
import { changeRole } from '~/devices/list/model/deviceChanges';
import { deviceRoles, kindLabel, roleLabel, ruleLabel, ruleValueLabel } from '~/devices/list/model/deviceLabels';
import { offeredKinds } from '~/devices/list/model/deviceRules';
import type { Devices } from '~/devices/list/model/useDevices';
import type { Translate } from '~/i18n/runtime';

/** A change that can be applied to several devices. */
export interface BulkChange {
  /** "role", "kind", "pause", "follow", "stage", "revoke", or "rule:" and a rule's id. */
  what: string;
  label: string;
  /**
   * Empty for a change that needs no value, such as revoking.
   */
  choices: { value: string; label: string }[];
  /** Makes the change on one device; `to` is the value of one of the choices. */
  send: (id: DeviceEntry['id'], to: string) => Promise<unknown>;
}

/**
 * One change per rule that is not marked `pairing`, has choices, and is reported by at least one
 * listed device. The values travel as JSON so that their type survives the trip through a string:
 * false becomes "false" and is parsed back to false. Null is filtered out of the choices because
 * it is what `send` uses for the reset.
 */
function ruleChanges(t: Translate, { rows, rules, at }: Devices): BulkChange[] {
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
      // The test on `to` must come before the parsing, as `JSON.parse` throws on an empty string.
      // The text "false" is not empty, so it is parsed and saved as a value rather than taken for
      // a reset.
      send: (id, to) => saveDeviceRules(id, { [rule.id]: to ? JSON.parse(to) : null }, { at }),
    }));
}

/** The changes that the server supports, in the order in which they are offered. */
export function bulkChanges(t: Translate, devices: Devices) {
  const { rows, rules, offers, at } = devices;
  // A condition that does not hold leaves false in its place, which the filter at the end removes.
  // The order here is the order on the page, with the rules just before revoking.
  const changes: (BulkChange | false)[] = [
    offers.roles && {
      what: 'role',
      label: t('devices.bulkRole'),
      choices: deviceRoles.map((value) => ({ value, label: roleLabel(t, value) })),
      send: (id, to) => changeRole(id, to, at),
    },
    rows.some((row) => row.rules) && {
      what: 'kind',
      label: t('devices.bulkKind'),
      choices: [
        { value: '', label: t('devices.kindAsItSays') },
        ...offeredKinds(rules).map((value) => ({ value, label: kindLabel(t, value) })),
      ],
      // The choice for the kind that the device itself reports is sent as null.
      send: (id, to) => setDeviceKind(id, to || null, { at }),
    },
    {
      what: 'pause',
      label: t('devices.bulkPause'),
      choices: [
        { value: 'on', label: t('devices.valueOn') },
        { value: 'off', label: t('devices.valueOff') },
      ],
      send: (id, to) => pauseDevice(id, to === 'on', undefined, { at }),
    },
    offers.follow && {
      what: 'follow',
      label: t('devices.bulkFollow'),
      choices: [
        { value: '', label: t('devices.valueOff') },
        ...rows.map(({ id, name }) => ({ value: id, label: name })),
      ],
      // Replaces the whole list of followed devices with the one chosen, or with none.
      send: (id, to) => setFollowedPhones(id, to ? [to] : [], { at }),
    },
    offers.stage && {
      what: 'stage',
      label: t('devices.bulkStage'),
      choices: [
        { value: 'off', label: t('devices.stageOff') },
        { value: 'always', label: t('devices.stageAuto') },
      ],
      send: (id, to) => setDeviceStageAuto(id, to === 'always', { at }),
    },
    ...ruleChanges(t, devices),
    { what: 'revoke', label: t('devices.revoke'), choices: [], send: (id) => revokeDevice(id, { at }) },
  ];
  return changes.filter((change) => change !== false);
}
