import { useNavigate } from 'react-router';
import { withQuery } from '~/core/net/call';
import { setSettingsServer } from '~/core/net/routing/pinnedServers';

/** What the history entry says of a sign-in that the user has asked for. No link can carry it. */
export const pressedState = { signsIn: true };

/**
 * Returns a function for keys that begin a sign-in to one of a server's chat networks. The address alone only shows where
 * to begin it. `from` says where the page goes afterwards.
 */
export function useSignInPress() {
  const navigate = useNavigate();
  return (server: string, bridge: string, from?: 'messages') => {
    setSettingsServer(server);
    void navigate(withQuery('/settings/bridges', { signin: bridge, from }), { state: pressedState });
  };
}
