import { useEffect } from 'react';
import { useLocation, useNavigate, useParams } from 'react-router';
import { chosenSettingsServer, setSettingsServer, settingsServer } from '~/core/net/routing/pinnedServers';
import { usePairings } from '~/core/pairing/pairingHooks';
import { pairingStore, useCurrentServerBase } from '~/core/pairing/pairings';
import { derivedStore, useStore } from '~/lib/store';
import { keepScrollPlace } from '~/shell/nav/scroll/scrollPlaces';
import { settingsGroups } from './groups';
import { SettingsPage } from './SettingsPage';
import { settingsSections } from './sections';
import { useConnectionNotes } from './state/useConnectionNotes';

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

  const redirect = redirectOf(groupId, useLocation().hash);
  useEffect(() => {
    if (redirect) void navigate(redirect, { replace: true });
  }, [redirect, navigate]);

  const server = useStore(chosenServer);
  const current = useCurrentServerBase();
  const pairings = usePairings();
  // Not by their addresses, which change when a server moves.
  const shown = pairings.filter((pairing) => pairing.current || (pairing.inUse && pairing.server.base === server));
  const notes = useConnectionNotes();

  const onServer = (base: string | null) => {
    keepScrollPlace();
    setSettingsServer(base);
    notes.setStatus('');
  };

  return (
    <SettingsPage
      key={shown.map(({ device_id }) => device_id).join()}
      group={group}
      frame={{ server, at: server ?? current, current, onServer, ...notes }}
    />
  );
}
