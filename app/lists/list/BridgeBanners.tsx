/*
 * Polls the servers in use for chat networks that need the user, and renders a banner for each
 * that has not been put away for today. A mounted LapsedSignIns keeps the list of its own server,
 * so one that does not answer leaves the banners of the others alone. What was put away is in a
 * store they share, and is taken out at render. The toast is apart from this: it looks once, on
 * mount, for the note of a sign-in that went well.
 */
import { TriangleAlert, X } from 'lucide-react';
import { useEffect, useEffectEvent, useState } from 'react';
import type { Bridge } from '~/core/api/people/bridges';
import { serverKeyAt } from '~/core/net/routing/byServer';
import { useServersInUse } from '~/core/servers/pairingHooks';
import type { ServerInUse } from '~/core/servers/pairings';
import {
  bridgesNeedingYou,
  dismissedBanners,
  dismissForToday,
  isDismissedToday,
  loadBridges,
  takeSignedInNote,
} from '~/devices/bridges/knownBridges';
import { useSignInPress } from '~/devices/bridges/useSignInPress';
import { useTranslate } from '~/i18n/runtime';
import { usePoller } from '~/lib/async/poller';
import { useTimedState } from '~/lib/clock';
import { useStore } from '~/lib/store';
import { dotted } from '~/lib/text';
import { SortedKeys } from '~/shell/gestures/SortedKeys';
import { Toast } from '~/shell/ui/feedback/Toast';
import { Key } from '~/shell/ui/Key';

/**
 * A sign-in that lapses just after a poll can take about a minute to get its banner.
 */
const pollMs = 60_000;
const toastMs = 6_000;

function SignedInToast() {
  const t = useTranslate();
  const [bridge, setBridge] = useTimedState<string>(toastMs);
  // An effect event can be called from the effect without being one of its dependencies, so the
  // effect below runs on mount and not on each render.
  const show = useEffectEvent(setBridge);
  useEffect(() => {
    // Without a note nothing is set, and the component goes on rendering null.
    const name = takeSignedInNote();
    if (name) show(name);
  }, []);
  if (!bridge) return null;
  return (
    <Toast testId="bridge-toast" onDismiss={() => setBridge()}>
      {t('bridges.signedIn', { bridge })}
    </Toast>
  );
}

interface LapsedSignInsProps {
  server: ServerInUse;
  /** The banners name it. */
  isNamed: boolean;
}

/** A banner for each of a server's chat networks whose sign-in has lapsed. */
function LapsedSignIns({ server: { base, name: serverName }, isNamed }: LapsedSignInsProps) {
  const t = useTranslate();
  const signIn = useSignInPress();
  // Empty until the first answer, so no banner shows before the state of the networks is known.
  const [lapsed, setLapsed] = useState<Bridge[]>([]);
  const dismissed = useStore(dismissedBanners);
  usePoller(
    async (signal) => {
      // Without an answer the last known banners stay. An aborted poll may still finish, and its
      // late answer must not replace the list.
      const bridges = await loadBridges(base);
      if (bridges && !signal.aborted) setLapsed(bridgesNeedingYou(bridges));
    },
    () => pollMs,
  );
  const later = t('bridges.bannerLater');
  // Filtered here and not when the answer comes, so that a change in the store counts at once and
  // not only after the next poll.
  const shown = lapsed.filter(({ id }) => !isDismissedToday(base, id, dismissed));
  return (
    <SortedKeys>
      {shown.map(({ id, name }) => (
        <div key={id} className="bridge-banner" role="status" data-testid="bridge-banner" data-bridge={id}>
          <button type="button" onClick={() => signIn(base, id, 'messages')}>
            <TriangleAlert size="1.2em" aria-hidden />
            <span>
              {t('bridges.bannerNeedsYou', { bridge: dotted(name, isNamed && serverName) })}{' '}
              <strong>{t('bridges.signInAgain')}</strong>
            </span>
          </button>
          <Key
            look="icon"
            title={later}
            aria-label={later}
            data-testid="bridge-banner-dismiss"
            onClick={() => dismissForToday(base, id)}
          >
            <X size="1em" aria-hidden />
          </Key>
        </div>
      ))}
    </SortedKeys>
  );
}

/** Tells of the sign-ins to chat networks that have lapsed on any server, and of one that was renewed. */
export function BridgeBanners() {
  // With two servers isNamed is true, and the name of the server is handed on with that of the
  // network; with one it would say nothing new.
  const servers = useServersInUse();
  return (
    <>
      {servers.map((server) => (
        <LapsedSignIns key={serverKeyAt(server.base)} server={server} isNamed={servers.length > 1} />
      ))}
      <SignedInToast />
    </>
  );
}
