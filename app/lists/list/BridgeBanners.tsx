import { TriangleAlert, X } from 'lucide-react';
import { useEffect, useEffectEvent, useState } from 'react';
import { useNavigate } from 'react-router';
import type { Bridge } from '~/core/api/people/bridges';
import { setSettingsServer } from '~/core/net/routing/pinnedServers';
import {
  bridgesNeedingYou,
  dismissedBanners,
  dismissForToday,
  isDismissedToday,
  loadBridges,
  takeSignedInNote,
} from '~/devices/bridges/knownBridges';
import { useTranslate } from '~/i18n/runtime';
import { usePoller } from '~/lib/async/poller';
import { useTimedState } from '~/lib/clock';
import { useStore } from '~/lib/store';
import { addressPart } from '~/lib/text';
import { Toast } from '~/shell/ui/feedback/Toast';
import { Key } from '~/shell/ui/Key';

const pollMs = 60_000;
const toastMs = 6_000;

function SignedInToast() {
  const t = useTranslate();
  const [bridge, setBridge] = useTimedState<string>(toastMs);
  const show = useEffectEvent(setBridge);
  useEffect(() => {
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

/** A banner for each chat network whose sign-in has lapsed, and a word after signing in again. */
export function BridgeBanners() {
  const t = useTranslate();
  const navigate = useNavigate();
  const [lapsed, setLapsed] = useState<Bridge[]>([]);
  const dismissed = useStore(dismissedBanners);
  usePoller(
    async (signal) => {
      const bridges = await loadBridges();
      if (bridges && !signal.aborted) setLapsed(bridgesNeedingYou(bridges));
    },
    () => pollMs,
  );
  const signIn = (id: string) => {
    // The banners are the current server's, whichever server the settings showed last.
    setSettingsServer(null);
    void navigate(`/settings/bridges?signin=${addressPart(id)}&from=messages`);
  };
  const later = t('bridges.bannerLater');
  return (
    <>
      {lapsed
        .filter(({ id }) => !isDismissedToday(id, dismissed))
        .map(({ id, name }) => (
          <div key={id} className="bridge-banner" role="status" data-testid="bridge-banner" data-bridge={id}>
            <button type="button" onClick={() => signIn(id)}>
              <TriangleAlert size="1.2em" aria-hidden />
              <span>
                {t('bridges.bannerNeedsYou', { bridge: name })} <strong>{t('bridges.signInAgain')}</strong>
              </span>
            </button>
            <Key
              look="icon"
              title={later}
              aria-label={later}
              data-testid="bridge-banner-dismiss"
              onClick={() => dismissForToday(id)}
            >
              <X size="1em" aria-hidden />
            </Key>
          </div>
        ))}
      <SignedInToast />
    </>
  );
}
