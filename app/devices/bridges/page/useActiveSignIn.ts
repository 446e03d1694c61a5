import { useState } from 'react';
import { useNavigate, useSearchParams } from 'react-router';
import type { Bridge, BridgeFlow } from '~/core/api/people/bridges';
import { setSignedInNote } from '~/devices/bridges/bannerState';
import { forgetBridges } from '~/devices/bridges/loadBridges';
import { historyIndex } from '~/shell/nav/back/goBack';

export interface ActiveSignIn {
  bridge: Bridge;
  flow: BridgeFlow;
}

const signInTo = (bridge: Bridge, flow = bridge.flows[0]): ActiveSignIn | null => (flow ? { bridge, flow } : null);

function linkedSignIn(bridges: Bridge[], wanted: string | null): ActiveSignIn | null {
  const bridge = bridges.find(({ id }) => id === wanted) ?? bridges.find(({ id }) => id.toLowerCase() === wanted);
  return bridge?.reachable ? signInTo(bridge) : null;
}

/**
 * The sign-in that takes the page over: one that the user picks, or the one that the page's link names. It ends in
 * `onEnd`, unless the link came from a list of chats, to which it then returns.
 */
export function useActiveSignIn(bridges: Bridge[] | undefined, onEnd: (signedInTo?: Bridge) => void) {
  const [params] = useSearchParams();
  const navigate = useNavigate();
  // Undefined until the link has been looked at, which happens once.
  const [active, setActive] = useState<ActiveSignIn | null>();
  if (active === undefined && bridges) setActive(linkedSignIn(bridges, params.get('signin')));

  const end = (signedIn: boolean) => {
    const signedInTo = signedIn ? active?.bridge : undefined;
    forgetBridges();
    if (params.get('from') !== 'messages') {
      setActive(null);
      return onEnd(signedInTo);
    }
    if (signedInTo) setSignedInNote(signedInTo.name);
    if (historyIndex() > 0) void navigate(-1);
    else void navigate('/chats', { replace: true });
  };

  return { active, start: (bridge: Bridge, flow?: BridgeFlow) => setActive(signInTo(bridge, flow)), end };
}
