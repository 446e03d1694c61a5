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
import { statusOf } from '~/core/model/apiError';
import { refreshDeviceRules } from '~/core/native/rules';
import { isSameServer, pairingWith } from '~/core/net/routing/byServer';
import { setSettingsServer } from '~/core/net/routing/pinnedServers';
import { signOutOf } from '~/core/pairing/forgetServer';
import { isPaired, patchPairing } from '~/core/servers/pairings';
import { currentServerBase } from '~/core/servers/serverBase';
import { type ExpiryChoice, expiryAt } from '~/devices/pairing/expiry';
import { translate } from '~/i18n/runtime';
import type { Action } from '~/lib/async/useAction';
import type { Load } from '~/lib/async/useLoad';
import type { Id } from '~/lib/data/fields';
import { toggled } from '~/lib/data/lists';
import type { useFollow } from '~/shell/notices/useFollow';
import { pairingKeyWith } from '~/shell/profile/pairingWith';
import {
  changeDevice,
  type DeviceChange,
  type DeviceList,
  noteRevoked,
  readDevicesToSend,
  showChange,
} from './changedDevices';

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
  /** Reads the list until it must know what has changed. */
  readOn: () => void;
  action: Action;
  /** The id of this device. */
  self: Id;
  /** The server whose devices these are. */
  server: string;
  follow: ReturnType<typeof useFollow>;
}

/** Sets a role, and words the refusal to demote oneself. */
export const changeRole = (id: Id, role: string, server: string) =>
  setDeviceRole(id, role, { server }).catch((error) => {
    throw statusOf(error) === 409 ? new Error(translate('devices.ownRole')) : error;
  });

export const withRole =
  (role: string): DeviceChange =>
  () => ({ role });

/** Null for the kind that the device itself reports. */
export const withKind =
  (kind: string | null): DeviceChange =>
  () =>
    kind ? { kind, kind_set_by: 'owner' } : { kind_set_by: '' };

/** Null for the rule's default, which the server knows. */
export const withRule =
  (rule: string, value: unknown): DeviceChange =>
  ({ rules }) =>
    value === null ? {} : { rules: { ...rules, [rule]: { value, source: 'owner' } } };

export const withFollowed =
  (change: Tick | Id[]): DeviceChange =>
  (now, devices) => {
    const ids = changedList(followedBy(now, devices), change);
    return { follow: ids[0] ?? null, follow_from: ids };
  };

const withStage =
  (choice: StageChoice): DeviceChange =>
  (now) => {
    const auto = choice === 'stop' ? now.stage_auto : choice === 'always';
    const idle = auto ? 'auto' : 'off';
    if (choice === 'stop') return { stage_auto: auto, stage: idle, stage_by: null };
    return { stage_auto: auto, stage: now.stage === 'on' ? 'on' : idle };
  };

/** Chooses whether a device shows Now playing by itself, or stops what was sent to it. */
export function changeStage(server: string, device: DeviceEntry, choice: StageChoice) {
  const { id } = device;
  const change = withStage(choice);
  const send = async () => {
    const { stage } = await (choice === 'stop'
      ? setDeviceStage(id, 'off', { server })
      : setDeviceStageAuto(id, choice === 'always', { server }));
    if (!stage) return {};
    const { mode, auto, by, live } = stage;
    return { devices: [{ ...device, stage: mode, stage_auto: auto, stage_by: by, stage_live: live }] };
  };
  return changeDevice(server, device, change, () => showChange(server, id, change, send));
}

/** Forgets the pairing that was just revoked, and returns where the app goes next. */
async function forgetRevoked(server: string): Promise<string> {
  const wasCurrent = isSameServer(server, currentServerBase());
  await signOutOf({ key: pairingKeyWith(server) });
  if (wasCurrent) return isPaired() ? '/' : '/pairing';
  setSettingsServer(null);
  return '/settings';
}

/** The changes that can be made to one device. Each runs as the page's one action, and resolves to its success. */
export function deviceChanges({ list, readOn, action, self, server, follow }: ChangeDeps, device: DeviceEntry) {
  const { id } = device;
  const run = (name: string, job: () => Promise<unknown>, tried = device.name) =>
    action.run(
      `${name}:${id}`,
      () =>
        job().catch((error) => {
          // Without a whole answer, the change may have been made or not.
          if (statusOf(error) === 0) readOn();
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
    const { devices } = await readDevicesToSend(server);
    return changedList(listOf(devices.find((one) => one.id === id) ?? device, devices), change);
  };
  const save = async (change: DeviceChange, send: () => Promise<DevicesChanged>) =>
    take(await changeDevice(server, device, change, send));
  /** Shows a change at once, and saves it. */
  const saveShown = (change: DeviceChange, send: () => Promise<DevicesChanged>) =>
    save(change, () => showChange(server, id, change, send));
  const saveRules = async (change: DeviceChange, send: () => Promise<DevicesChanged>) => {
    await save(change, send);
    if (id === self) void refreshDeviceRules();
  };

  return {
    isRunning: (name: 'rename' | 'revoke') => action.running === `${name}:${id}`,
    role: (role: string) => run('role', () => save(withRole(role), () => changeRole(id, role, server))),
    kind: (kind: string | null) =>
      run('kind', () => saveRules(withKind(kind), () => setDeviceKind(id, kind, { server }))),
    rule: (rule: string, value: unknown) =>
      run(`rule.${rule}`, () =>
        saveRules(withRule(rule, value), () => saveDeviceRules(id, { [rule]: value }, { server })),
      ),
    expiry: (choice: ExpiryChoice) =>
      run('expiry', async () => {
        const expires_at = (await expiryAt(server, choice)) ?? null;
        await save(
          () => ({ expires_at }),
          () => setDeviceExpiry(id, expires_at, { server }),
        );
      }),
    /** Null for every chat. */
    scope: (change: Tick | null) => {
      const listOf = ({ scope }: DeviceEntry) => scope?.projects ?? [];
      return run('scope', async () => {
        const projects = change && (await listNow(change, listOf));
        // Others have taken off the rest since. A server may take none for all.
        if (projects?.length === 0) return list.reload();
        await save(
          (now) => ({ scope: change && { projects: changedList(listOf(now), change) } }),
          () => setDeviceScope(id, projects, { server }),
        );
      });
    },

    /** Without a change of the list, the devices that it pauses for stay as they are. */
    pause: (on: boolean, change?: Tick | Id[]) => {
      const changed: DeviceChange = ({ pause_for }) => ({
        pause_here: on,
        pause_for: change ? changedList(pause_for, change) : pause_for,
      });
      return run('pause', () =>
        saveShown(changed, async () =>
          pauseDevice(id, on, change && (await listNow(change, ({ pause_for }) => pause_for)), { server }),
        ),
      );
    },

    follow: (change: Tick | Id[]) =>
      run('follow', () =>
        saveShown(withFollowed(change), async () =>
          setFollowedPhones(id, await listNow(change, followedBy), { server }),
        ),
      ),

    stage: (choice: StageChoice) => run('stage', () => changeStage(server, device, choice)),

    rename: (wanted: string) =>
      run(
        'rename',
        async () => {
          const renamed = () => ({ name: wanted });
          const answer = await changeDevice(server, device, renamed, () => renameDevice(id, wanted, { server }));
          const name = answer.name || wanted;
          take(answer);
          const pairing = id === self && pairingWith(server);
          if (pairing) await patchPairing(pairing, { name });
          action.setNote(translate('devices.renamed', { name }));
        },
        wanted,
      ),

    revoke: () => {
      const followed = follow();
      return run('revoke', async () => {
        const answer = await revokeDevice(id, { server });
        const done = translate('devices.revoked', { name: device.name });
        if (id === self) return followed.goTo({ path: await forgetRevoked(server), replace: true, offer: done });
        noteRevoked(server, id);
        take(answer);
        action.setNote(done);
      });
    },
  };
}

export type DeviceChanges = ReturnType<typeof deviceChanges>;
