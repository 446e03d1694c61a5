import { useEffect, useLayoutEffect, useState } from 'react';
import { useLocation, useNavigate, useParams } from 'react-router';
import { setSettingsServer, settingsServer } from '~/core/net/routing/pinnedServers';
import { usePairings, useServersInUse } from '~/core/pairing/pairingHooks';
import { useAction } from '~/lib/async/useAction';
import { settingsGroups } from './groups';
import { SettingsPage } from './SettingsPage';
import { settingsSections } from './sections';

/** Where an address of the page really leads: an unknown group to the index, a section's anchor to its group. */
function redirectOf(group: string | undefined, hash: string): string | undefined {
  if (group) return settingsGroups.some(({ id }) => id === group) ? undefined : '/settings';
  const named = settingsSections.find(({ id }) => `#${id}` === hash);
  return named?.group && `/settings/${named.group}${hash}`;
}

/** The settings page. All that it loads belongs to one server, so it is built again when that changes. */
export function SettingsRoute() {
  const navigate = useNavigate();
  const { group: groupId } = useParams();
  const group = settingsGroups.find(({ id }) => id === groupId);

  const redirect = redirectOf(groupId, useLocation().hash);
  useEffect(() => {
    if (redirect) void navigate(redirect, { replace: true });
  }, [redirect, navigate]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: each group starts at its top
  useLayoutEffect(() => void window.scrollTo(0, 0), [groupId]);

  const [chosen, setChosen] = useState(settingsServer);
  const server = useServersInUse().some(({ base, current }) => base === chosen && !current) ? chosen : null;
  const pairing = usePairings().find(({ current }) => current);
  const [status, setStatus] = useState('');
  const test = useAction();

  const onServer = (base: string | null) => {
    setSettingsServer(base);
    setChosen(settingsServer());
    setStatus('');
    test.setNote();
  };

  return (
    <SettingsPage
      key={[pairing?.server.base, pairing?.device_id, server].join()}
      group={group}
      frame={{ server, onServer, status, setStatus, test }}
    />
  );
}
