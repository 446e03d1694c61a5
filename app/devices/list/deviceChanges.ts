import {
  type DeviceEntry,
  type DevicesChanged,
  pauseDevice,
  renameDevice,
  revokeDevice,
  saveDeviceRules,
  setDeviceExpiry,
  setDeviceKind,
  setDeviceRole,
  setDeviceScope,
  setFollowedPhones,
} from '~/core/api/devices/devices';
import { setDeviceStage, setDeviceStageAuto } from '~/core/api/devices/stage';
import { refreshDeviceRules } from '~/core/device/rules';
import { statusOf } from '~/core/net/apiError';
import { isSameServer, pairingWith } from '~/core/net/routing/byServer';
import { setSettingsServer } from '~/core/net/routing/pinnedServers';
import { signOutOf } from '~/core/pairing/forgetServer';
import { isPaired, patchPairing } from '~/core/pairing/pairings';
import { currentServerBase } from '~/core/pairing/serverBase';
import { type ExpiryChoice, expiryAt } from '~/devices/pairing/expiry';
import { translate } from '~/i18n/runtime';
import type { Action } from '~/lib/async/useAction';
import type { Load } from '~/lib/async/useLoad';
import type { Id } from '~/lib/data/fields';
import { toggled } from '~/lib/data/lists';
import type { useFollow } from '~/shell/notices/useFollow';
import { pairingKeyWith } from '~/shell/profile/pairingWith';
import { changeDevice, type DeviceList, expectFields, noteRevoked, readDevices, withChanges } from './changedDevices';

export type StageChoice = 'off' | 'always' | 'stop';

/** One entry of a list that was ticked or unticked. */
export interface Tick {
  id: Id;
  on: boolean;
}

/** Those of the devices whose view a device mirrors. */
export const followedBy = ({ follow_from, follow }: DeviceEntry, devices: DeviceEntry[]) =>
  (follow_from.length > 0 ? follow_from : [follow ?? '']).filter((id) => devices.some((one) => one.id === id));

/** A list after one of its entries has changed, or after all of them have. */
const changedList = (list: Id[], change: Tick | Id[]) =>
  Array.isArray(change) ? change : toggled(list, change.id, change.on);

export interface ChangeDeps {
  list: Load<DeviceList>;
  action: Action;
  /** The id of this device. */
  self: Id;
  /** The server whose devices these are. */
  at: string;
  follow: ReturnType<typeof useFollow>;
}

/** Sets a role, and words the refusal to demote oneself. */
export const changeRole = (id: Id, role: string, at: string) =>
  setDeviceRole(id, role, { at }).catch((error) => {
    throw statusOf(error) === 409 ? new Error(translate('devices.ownRole')) : error;
  });

// How a device's fields look after a change, as far as that is known before the server has answered.

export const expectedKind = (kind: string | null): Partial<DeviceEntry> =>
  kind ? { kind, kind_set_by: 'owner' } : { kind_set_by: '' };

export const expectedRule = ({ rules }: DeviceEntry, rule: string, value: unknown): Partial<DeviceEntry> =>
  value === null ? {} : { rules: { ...rules, [rule]: { value, source: 'owner' } } };

export const expectedFollow = (ids: Id[]): Partial<DeviceEntry> => ({ follow: ids[0] ?? null, follow_from: ids });

function expectedStage(device: DeviceEntry, choice: StageChoice): Partial<DeviceEntry> {
  const auto = choice === 'stop' ? device.stage_auto : choice === 'always';
  const idle = auto ? 'auto' : 'off';
  if (choice === 'stop') return { stage_auto: auto, stage: idle, stage_by: null };
  return { stage_auto: auto, stage: device.stage === 'on' ? 'on' : idle };
}

/** Chooses whether a device shows Now playing by itself, or stops what was sent to it. */
export function changeStage(at: string, device: DeviceEntry, choice: StageChoice) {
  const { id } = device;
  const expected = expectedStage(device, choice);
  const send = async () => {
    const { stage } = await (choice === 'stop'
      ? setDeviceStage(id, 'off', { at })
      : setDeviceStageAuto(id, choice === 'always', { at }));
    if (!stage) return {};
    const { mode, auto, by, live } = stage;
    return { devices: [{ ...device, stage: mode, stage_auto: auto, stage_by: by, stage_live: live }] };
  };
  return changeDevice(at, device, expected, () => expectFields(at, id, expected, send));
}

/** Forgets the pairing that was just revoked, and returns where the app goes next. */
async function forgetRevoked(at: string): Promise<string> {
  const wasCurrent = isSameServer(at, currentServerBase());
  await signOutOf({ key: pairingKeyWith(at) });
  if (wasCurrent) return isPaired() ? '/' : '/pairing';
  setSettingsServer(null);
  return '/settings';
}

/** The changes that can be made to one device. Each runs as the page's one action, and resolves to its success. */
export function deviceChanges({ list, action, self, at, follow }: ChangeDeps, device: DeviceEntry) {
  const { id } = device;
  const run = (name: string, job: () => Promise<unknown>, tried = device.name) =>
    action.run(
      `${name}:${id}`,
      () =>
        job().catch((error) => {
          // Without a whole answer, the change may have been made or not.
          if (statusOf(error) === 0) list.reload();
          throw error;
        }),
      tried,
    );

  const take = ({ devices, scope_choices: choices }: DevicesChanged) => {
    if (devices) list.setData((now) => ({ ...now, devices, scope_choices: choices ?? now.scope_choices }));
    else list.reload();
  };
  /** A list as another device may have changed it since, with this change made in it. */
  const listNow = async (change: Tick | Id[], listOf: (device: DeviceEntry, devices: DeviceEntry[]) => Id[]) => {
    if (Array.isArray(change)) return change;
    const { devices } = withChanges(at, await readDevices(at));
    return changedList(listOf(devices.find((one) => one.id === id) ?? device, devices), change);
  };
  const save = async (expected: Partial<DeviceEntry>, send: () => Promise<DevicesChanged>) =>
    take(await changeDevice(at, device, expected, send));
  /** The same, but it shows at once. */
  const saveShown = (expected: Partial<DeviceEntry>, send: () => Promise<DevicesChanged>) =>
    save(expected, () => expectFields(at, id, expected, send));
  const saveRules = async (expected: Partial<DeviceEntry>, send: () => Promise<DevicesChanged>) => {
    await save(expected, send);
    if (id === self) void refreshDeviceRules();
  };

  return {
    isRunning: (name: 'rename' | 'revoke') => action.running === `${name}:${id}`,
    role: (role: string) => run('role', () => save({ role }, () => changeRole(id, role, at))),
    kind: (kind: string | null) =>
      run('kind', () => saveRules(expectedKind(kind), () => setDeviceKind(id, kind, { at }))),
    rule: (rule: string, value: unknown) =>
      run(`rule.${rule}`, () =>
        saveRules(expectedRule(device, rule, value), () => saveDeviceRules(id, { [rule]: value }, { at })),
      ),
    expiry: (choice: ExpiryChoice) =>
      run('expiry', async () => {
        const expires_at = (await expiryAt(at, choice)) ?? null;
        await save({ expires_at }, () => setDeviceExpiry(id, expires_at, { at }));
      }),
    /** Null for every chat. */
    scope: (change: Tick | null) => {
      const listOf = ({ scope }: DeviceEntry) => scope?.projects ?? [];
      return run('scope', () =>
        save({ scope: change && { projects: changedList(listOf(device), change) } }, async () =>
          setDeviceScope(id, change && (await listNow(change, listOf)), { at }),
        ),
      );
    },

    /** Without a change of the list, the devices that it pauses for stay as they are. */
    pause: (on: boolean, change?: Tick | Id[]) => {
      const expected = { pause_here: on, pause_for: changedList(device.pause_for, change ?? device.pause_for) };
      return run('pause', () =>
        saveShown(expected, async () =>
          pauseDevice(id, on, change && (await listNow(change, ({ pause_for }) => pause_for)), { at }),
        ),
      );
    },

    follow: (change: Tick | Id[]) => {
      const expected = changedList(followedBy(device, list.data?.devices ?? []), change);
      return run('follow', () =>
        saveShown(expectedFollow(expected), async () =>
          setFollowedPhones(id, await listNow(change, followedBy), { at }),
        ),
      );
    },

    stage: (choice: StageChoice) => run('stage', () => changeStage(at, device, choice)),

    rename: (wanted: string) =>
      run(
        'rename',
        async () => {
          const answer = await changeDevice(at, device, { name: wanted }, () => renameDevice(id, wanted, { at }));
          const name = answer.name || wanted;
          take(answer);
          const pairing = id === self && pairingWith(at);
          if (pairing) await patchPairing(pairing, { name });
          action.setNote(translate('devices.renamed', { name }));
        },
        wanted,
      ),

    revoke: () => {
      const followed = follow();
      return run('revoke', async () => {
        const answer = await revokeDevice(id, { at });
        const done = translate('devices.revoked', { name: device.name });
        if (id === self) return followed.goTo({ path: await forgetRevoked(at), replace: true, offer: done });
        noteRevoked(at, id);
        take(answer);
        action.setNote(done);
      });
    },
  };
}

export type DeviceChanges = ReturnType<typeof deviceChanges>;
