import { useState } from 'react';
import { useNavigate } from 'react-router';
import { fetchDeviceRules, fetchDevices } from '~/core/api/devices/devices';
import { setDeviceRules } from '~/core/device/rules';
import { statusOf } from '~/core/net/apiError';
import { useFeature } from '~/core/net/features/featureHooks';
import { settingsServer } from '~/core/net/routing/pinnedServers';
import { currentPairingInfo, pairingForServer, setPairingEnrol } from '~/core/pairing/pairings';
import { currentServerBase } from '~/core/pairing/serverBase';
import { useAction } from '~/lib/async/useAction';
import { useLoad } from '~/lib/async/useLoad';
import { useNow } from '~/lib/clock';

function managedServer() {
  const server = settingsServer() ?? undefined;
  const pairing = server ? pairingForServer(server) : currentPairingInfo();
  return {
    /** The server whose devices these are. Every call names it, because another tab may choose another one. */
    at: server ?? currentServerBase(),
    /** The same, unless it is the current one. */
    server,
    deviceId: pairing?.device_id ?? '',
  };
}

type ManagedServer = Pick<ReturnType<typeof managedServer>, 'at' | 'server'>;

/** Also records whether this device may pair others, which the answer reveals. */
async function loadDevices({ at, server }: ManagedServer, signal: AbortSignal) {
  try {
    const answer = await fetchDevices({ at, signal });
    void setPairingEnrol(true, server);
    return answer;
  } catch (error) {
    if (statusOf(error) === 403) void setPairingEnrol(false, server);
    throw error;
  }
}

async function loadRuleTable({ at, server }: ManagedServer, signal: AbortSignal) {
  const answer = await fetchDeviceRules({ at, signal });
  if (!server) setDeviceRules(at, answer);
  return answer;
}

/** The devices of the server that the settings manage, and what that server lets the user change about them. */
export function useDevices() {
  const [{ deviceId, ...managed }] = useState(managedServer);
  const navigate = useNavigate();
  const list = useLoad('devices', (signal) => loadDevices(managed, signal));
  const rules = useLoad('rules', (signal) => loadRuleTable(managed, signal)).data;
  // Only one device at a time is being renamed or revoked, and only one has its list of devices to pause for open.
  const [editing, setEditing] = useState<{ id: string; step: 'rename' | 'revoke' }>();
  const [pausePicking, setPausePicking] = useState<string>();
  const rows = list.data?.devices ?? [];
  const offers = {
    roles: rows.some(({ role }) => role),
    limits: useFeature('device_limits', managed.at),
    follow: useFeature('follow', managed.at),
    stage: useFeature('stage', managed.at),
  };
  return {
    ...managed,
    list,
    rows,
    rules,
    self: list.data?.self || deviceId,
    editing,
    setEditing,
    pausePicking,
    setPausePicking,
    action: useAction(),
    now: useNow(30),
    offers,
    leaveTo: (path: string) => void navigate(path, { replace: true }),
  };
}

export type Devices = ReturnType<typeof useDevices>;
