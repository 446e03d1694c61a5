import { useState } from 'react';
import { useNavigate } from 'react-router';
import { fetchDeviceRules, fetchDevices } from '~/core/api/devices/devices';
import { setDeviceRules } from '~/core/device/rules';
import { statusOf } from '~/core/net/apiError';
import { useFollowEnabled, useStageEnabled } from '~/core/net/features/featureHooks';
import { settingsServer } from '~/core/net/routing/pinnedServers';
import { currentPairingInfo, pairingForServer, setPairingEnrol } from '~/core/pairing/pairings';
import { currentServerBase } from '~/core/pairing/serverBase';
import { useAction } from '~/lib/async/useAction';
import { useLoad } from '~/lib/async/useLoad';
import { useNow } from '~/lib/clock';

function managedPairing() {
  const server = settingsServer() ?? undefined;
  const pairing = server ? pairingForServer(server) : currentPairingInfo();
  return { server, deviceId: pairing?.device_id ?? '' };
}

/** Also records whether this device may pair others, which the answer reveals. */
async function loadDevices(server: string | undefined, signal: AbortSignal) {
  try {
    const answer = await fetchDevices(signal);
    void setPairingEnrol(true, server);
    return answer;
  } catch (error) {
    if (statusOf(error) === 403) void setPairingEnrol(false, server);
    throw error;
  }
}

async function loadRuleTable(server: string | undefined, signal: AbortSignal) {
  const base = currentServerBase();
  const answer = await fetchDeviceRules(signal);
  if (!server) setDeviceRules(base, answer);
  return answer;
}

/** The devices of the server that the settings manage, and what that server lets the user change about them. */
export function useDevices() {
  const [{ server, deviceId }] = useState(managedPairing);
  const navigate = useNavigate();
  const list = useLoad('devices', (signal) => loadDevices(server, signal));
  const rules = useLoad('rules', (signal) => loadRuleTable(server, signal)).data;
  // Only one device at a time is being renamed or revoked, and only one has its list of devices to pause for open.
  const [editing, setEditing] = useState<{ id: string; step: 'rename' | 'revoke' }>();
  const [pausePicking, setPausePicking] = useState<string>();
  const rows = list.data?.devices ?? [];
  return {
    server,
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
    offers: { roles: rows.some(({ role }) => role), follow: useFollowEnabled(), stage: useStageEnabled() },
    leaveTo: (path: string) => void navigate(path, { replace: true }),
  };
}

export type Devices = ReturnType<typeof useDevices>;
