import { useState } from 'react';
import { fetchDeviceRules } from '~/core/api/devices/devices';
import { setDeviceRules } from '~/core/device/rules';
import { useFeature } from '~/core/net/features/featureHooks';
import { isSameServer, pairingWith } from '~/core/net/routing/byServer';
import { useChosenServer } from '~/core/net/routing/pinnedServers';
import { useServerNowAt } from '~/core/net/routing/serverClock';
import { currentServerBase } from '~/core/pairing/serverBase';
import { useReadingOn } from '~/devices/useReadingOn';
import { useAction } from '~/lib/async/useAction';
import { useLoad } from '~/lib/async/useLoad';
import type { Id } from '~/lib/data/fields';
import { useFollow } from '~/shell/notices/useFollow';
import { useWithChanges } from './changedDevices';
import { loadDevices } from './loadDevices';

async function loadRuleTable(at: string, signal: AbortSignal) {
  const answer = await fetchDeviceRules({ at, signal });
  const current = currentServerBase();
  // This device follows the rules of its current server only.
  if (isSameServer(at, current)) setDeviceRules(current, answer);
  return answer;
}

/** The devices of the server that the settings manage, and what that server lets the user change about them. */
export function useDevices() {
  const at = useChosenServer();
  const [deviceId] = useState(() => pairingWith(at)?.device_id ?? '');
  const list = useLoad('devices', (signal) => loadDevices(at, signal));
  const rules = useLoad('rules', (signal) => loadRuleTable(at, signal)).data;
  // Only one device at a time is being renamed or revoked, and only one has its list of devices to pause for open.
  const [editing, setEditing] = useState<{ id: Id; step: 'rename' | 'revoke' }>();
  const [pausePicking, setPausePicking] = useState<Id>();
  const rows = useWithChanges(at, list.data)?.devices ?? [];
  const self = list.data?.self || deviceId;
  const offers = {
    roles: rows.some(({ role }) => role),
    limits: useFeature('device_limits', at),
    follow: useFeature('follow', at),
    stage: useFeature('stage', at),
  };
  return {
    at,
    list,
    readOn: useReadingOn(list),
    rows,
    rules,
    self: rows.find(({ id }) => String(id) === self)?.id ?? self,
    editing,
    setEditing,
    pausePicking,
    setPausePicking,
    action: useAction(),
    now: useServerNowAt(30, at),
    offers,
    follow: useFollow(),
  };
}

export type Devices = ReturnType<typeof useDevices>;
