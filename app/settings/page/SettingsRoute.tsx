import { useEffect, useLayoutEffect, useState } from 'react';
import { useLocation, useNavigate, useParams } from 'react-router';
import { chosenSettingsServer, setSettingsServer, settingsServer } from '~/core/net/routing/pinnedServers';
import { usePairings } from '~/core/pairing/pairingHooks';
import { pairingStore, useCurrentServerBase } from '~/core/pairing/pairings';
import { useAction } from '~/lib/async/useAction';
import { derivedStore, useStore } from '~/lib/store';
import { settingsGroups } from './groups';
import { SettingsPage } from './SettingsPage';
import { settingsSections } from './sections';

/** Where an address of the page really leads: an unknown group to the index, a section's anchor to its group. */
function redirectOf(group: string | undefined, hash: string): string | undefined {
  if (group) return settingsGroups.some(({ id }) => id === group) ? undefined : '/settings';
  const named = settingsSections.find(({ id }) => `#${id}` === hash);
  return named?.group && `/settings/${named.group}${hash}`;
}

/** The choice holds for all tabs, and follows the server when it moves. */
const chosenServer = derivedStore([pairingStore, chosenSettingsServer], settingsServer);

/** The settings page. All that it loads belongs to one server, so it is built again when that changes. */
export function SettingsRoute() {
  const navigate = useNavigate();
  const { group: groupId } = useParams();
  const group = settingsGroups.find(({ id }) => id === groupId);

  const location = useLocation();
  const redirect = redirectOf(groupId, location.hash);
  useEffect(() => {
    if (redirect) void navigate(redirect, { replace: true });
  }, [redirect, navigate]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: each group starts at its top
  useLayoutEffect(() => void window.scrollTo(0, 0), [groupId]);

  const server = useStore(chosenServer);
  const current = useCurrentServerBase();
  /** The history entry on which the user last chose a server. */
  const [choseAt, setChoseAt] = useState<string>();
  const pairings = usePairings();
  // Not by their addresses, which change when a server moves.
  const shown = pairings.filter((pairing) => pairing.current || (pairing.inUse && pairing.server.base === server));
  const [status, setStatus] = useState('');
  const test = useAction();

  const onServer = (base: string | null) => {
    setSettingsServer(base);
    setChoseAt(location.key);
    setStatus('');
    test.setNote();
  };

  // A rebuilt page starts at its top, and in this group the chooser is far below that.
  const staysAtChooser = choseAt === location.key && groupId === 'speech';
  return (
    <SettingsPage
      key={shown.map(({ device_id }) => device_id).join()}
      group={group}
      anchor={staysAtChooser ? 'server-chooser' : location.hash.slice(1)}
      frame={{ server, at: server ?? current, current, onServer, status, setStatus, test }}
    />
  );
}
