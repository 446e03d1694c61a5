import { useState } from 'react';
import { useNavigate } from 'react-router';
import type { Bridge, BridgeFlow } from '~/core/api/people/bridges';
import { setSignedInNote } from '~/devices/bridges/bannerState';
import { forgetBridges } from '~/devices/bridges/loadBridges';
import { useTakenParams } from '~/devices/useTakenParams';
import { historyIndex } from '~/shell/nav/back/goBack';

export interface ActiveSignIn {
  bridge: Bridge;
  flow: BridgeFlow;
}

const signInTo = (bridge: Bridge, flow = bridge.flows[0]): ActiveSignIn | null => (flow ? { bridge, flow } : null);

function linkedSignIn(bridges: Bridge[], wanted: string): ActiveSignIn | null {
  const bridge = bridges.find(({ id }) => id === wanted) ?? bridges.find(({ id }) => id.toLowerCase() === wanted);
  return bridge?.reachable ? signInTo(bridge) : null;
}

/**
 * The sign-in that takes the page over: one that the user picks, or one that a link names. It ends in `onEnd`, unless the
 * link came from a list of chats, to which it then returns.
 */
export function useActiveSignIn(bridges: Bridge[] | undefined, onEnd: (signedInTo?: Bridge) => void) {
  const navigate = useNavigate();
  const [active, setActive] = useState<ActiveSignIn | null>(null);
  const [link, setLink] = useState({ signin: '', from: '' });
  useTakenParams(['signin', 'from'], setLink);
  if (link.signin && bridges) {
    setLink({ ...link, signin: '' });
    setActive(linkedSignIn(bridges, link.signin));
  }

  const end = (signedIn: boolean) => {
    const signedInTo = signedIn ? active?.bridge : undefined;
    forgetBridges();
    if (link.from !== 'messages') {
      setActive(null);
      return onEnd(signedInTo);
    }
    if (signedInTo) setSignedInNote(signedInTo.name);
    if (historyIndex() > 0) void navigate(-1);
    else void navigate('/chats', { replace: true });
  };

  return { active, start: (bridge: Bridge, flow?: BridgeFlow) => setActive(signInTo(bridge, flow)), end };
}
