import { useState } from 'react';
import { fetchDeviceRules } from '~/core/api/devices/devices';
import { setDeviceRules } from '~/core/native/rules';
import { useFeature } from '~/core/net/features/featureHooks';
import { isSameServer, pairingWith } from '~/core/net/routing/byServer';
import { useChosenServer } from '~/core/net/routing/pinnedServers';
import { useServerNowAt } from '~/core/net/routing/serverClock';
import { currentServerBase } from '~/core/servers/serverBase';
import { useReadingOn } from '~/devices/useReadingOn';
import { useAction } from '~/lib/async/useAction';
import { useLoad } from '~/lib/async/useLoad';
import type { Id } from '~/lib/data/fields';
import { useFollow } from '~/shell/notices/useFollow';
import { useWithChanges } from './changedDevices';
import { loadDevices } from './loadDevices';

async function loadRuleTable(server: string, signal: AbortSignal) {
  const answer = await fetchDeviceRules({ server, signal });
  const current = currentServerBase();
  // This device follows the rules of its current server only.
  if (isSameServer(server, current)) setDeviceRules(current, answer);
  return answer;
}

/** The devices of the server that the settings manage, and what that server lets the user change about them. */
export function useDevices() {
  const server = useChosenServer();
  const [deviceId] = useState(() => pairingWith(server)?.device_id ?? '');
  const list = useLoad('devices', (signal) => loadDevices(server, signal));
  const rules = useLoad('rules', (signal) => loadRuleTable(server, signal)).data;
  // Only one device at a time is being renamed or revoked, and only one has its list of devices to pause for open.
  const [editing, setEditing] = useState<{ id: Id; step: 'rename' | 'revoke' }>();
  const [pausePicking, setPausePicking] = useState<Id>();
  const rows = useWithChanges(server, list.data)?.devices ?? [];
  const self = list.data?.self || deviceId;
  const offers = {
    roles: rows.some(({ role }) => role),
    limits: useFeature('device_limits', server),
    follow: useFeature('follow', server),
    stage: useFeature('stage', server),
  };
  return {
    server,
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
    now: useServerNowAt(30, server),
    offers,
    follow: useFollow(),
  };
}

export type Devices = ReturnType<typeof useDevices>;
