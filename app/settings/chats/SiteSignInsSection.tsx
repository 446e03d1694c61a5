/*
 * Gathers the sign-ins to sites in one section: the sites with rows of their own, the bridge's
 * login, other sites found signed in, and the practice sites. The first group reports through this
 * section's action, as do the sign-outs of the other sites. The practice rows bring their own
 * action and note, so work in one group does not hold up the other.
 */
import { Link } from 'react-router';
import { refreshSiteSignIns, signOutOfSite, useSignedInSites } from '~/core/native/sites/readIt';
import { useBridgesEnabled } from '~/core/net/features/featureHooks';
import { isLoginUp, isMessengerBridge } from '~/devices/bridges/loginStates';
import { SiteSignIns } from '~/devices/sites/SiteSignIns';
import { siteSignInSites } from '~/devices/sites/socialSites';
import { useTranslate } from '~/i18n/runtime';
import { useAction } from '~/lib/async/useAction';
import { useSettings } from '~/settings/page/state/settingsContext';
import { ActionNote } from '~/shell/ui/feedback/ActionNote';
import { Key } from '~/shell/ui/Key';
import { List, ListRow } from '~/shell/ui/rows/ListRow';
import { Section } from '~/shell/ui/rows/Section';
import { PracticeSignIns } from './PracticeSignIns';

/** The server's Messenger bridge, whose sign-in to the same site signs the app out of it. */
function BridgeLine() {
  const t = useTranslate();
  const enabled = useBridgesEnabled();
  // The bridges may not have loaded yet, in which case none is found and the line stays away.
  const bridge = useSettings().bridges.data?.bridges.find(isMessengerBridge);
  if (!enabled || !bridge) return null;
  // One login that is up is enough to count as signed in, even if the bridge has others that are
  // down.
  const isOn = bridge.logins.some(({ state }) => isLoginUp(state));
  return (
    <List>
      <ListRow
        label={t('settings.facebookBridge', { bridge: bridge.name })}
        hint={t(isOn ? 'settings.signedIn' : 'settings.notSignedIn')}
        end={
          <Link className="key" to="/settings/bridges">
            {t('settings.openBridges')}
          </Link>
        }
      />
    </List>
  );
}

/** Every sign-in that the app's own browser holds. */
export function SiteSignInsSection() {
  const t = useTranslate();
  // Sites that `SiteSignIns` deals with are left out, so that none is listed twice.
  const otherSites = useSignedInSites().filter((site) => !siteSignInSites.includes(site));
  const action = useAction();

  // The site itself names the run, which is how its key knows that it is the busy one while the
  // rest wait.
  const signOut = (site: string) =>
    action.run(site, async () => {
      await signOutOfSite(site);
      // Reads the sign-ins again only after the sign-out has finished, since an earlier read could
      // still find the old one. The note comes last, so it appears only if both steps succeeded.
      await refreshSiteSignIns();
      action.setNote(t('settings.readItSignedOut'));
    });

  return (
    <Section title={t('settings.signIns')}>
      <SiteSignIns onNote={(text, failed) => (failed ? action.setError(text) : action.setNote(text))} />
      <BridgeLine />
      <p className="hint">{t('settings.bridgeFirst')}</p>
      {otherSites.length > 0 && (
        <List>
          {otherSites.map((site) => (
            <ListRow
              key={site}
              label={site}
              hint={t('settings.signedIn')}
              end={
                <Key busy={action.running === site} waits={action.busy} onClick={() => signOut(site)}>
                  {t('settings.signOut')}
                </Key>
              }
            />
          ))}
        </List>
      )}
      <PracticeSignIns />
      <p className="hint">{t('settings.readItNone')}</p>
      <ActionNote of={action} />
    </Section>
  );
}
