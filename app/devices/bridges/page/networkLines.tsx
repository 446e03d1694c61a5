import { ChevronRight } from 'lucide-react';
import { useEffect } from 'react';
import { Link } from 'react-router';
import { facebookSite, refreshSiteSignIns, useSignedInSites } from '~/core/native/sites/readIt';
import { openTeamsWeb } from '~/core/native/sites/teamsWeb';
import { useTranslate } from '~/i18n/runtime';
import { Key } from '~/shell/ui/Key';
import { KeyRow } from '~/shell/ui/KeyRow';

/** Whether the app itself is signed in to Facebook, which a Messenger bridge's sign-in undoes. */
export function FacebookInAppLine() {
  const t = useTranslate();
  const signedIn = useSignedInSites().includes(facebookSite);
  useEffect(() => void refreshSiteSignIns(), []);
  return (
    <div>
      <p>
        {t('bridges.appFacebook', { state: t(signedIn ? 'settings.signedIn' : 'settings.notSignedIn') })}{' '}
        <Link className="link" to="/settings#sign-ins">
          {t('settings.signIns')} <ChevronRight size="1em" aria-hidden />
        </Link>
      </p>
      <p className="hint">{t('settings.bridgeFirst')}</p>
    </div>
  );
}

/** The way to the Teams web app, for what the bridge does not carry. */
export function TeamsWebLine() {
  const t = useTranslate();
  return (
    <>
      <p className="hint">{t('bridges.openTeamsWhy')}</p>
      <KeyRow>
        <Key onClick={() => openTeamsWeb(t('composer.browserDone'))}>{t('bridges.openTeams')}</Key>
      </KeyRow>
    </>
  );
}
