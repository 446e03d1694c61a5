/*
 * Lists the sites that the app's own browser can be signed in to, and lets the user sign in or
 * out. The rows come from three places: the SiteSignIns component, the other signed-in sites, and
 * the practice sites whose own pages play some of the user's practices. Presses on the rows built
 * here run through an action, which marks the row at work and carries the note shown below. The
 * practice rows share one action, separate from that of the section. The Messenger bridge appears
 * only as a state with a link to its settings.
 */
import { Link } from 'react-router';
import { fetchPractice } from '~/core/api/media/practice';
import { hasPracticePlayer, practicePlayer } from '~/core/native/sites/practicePlayer';
import { openSignInPage, refreshSiteSignIns, signOutOfSite, useSignedInSites } from '~/core/native/sites/readIt';
import { useFeature } from '~/core/net/features/featureHooks';
import { isLoginUp, isMessengerBridge, useWithChanges } from '~/devices/bridges/knownBridges';
import { SiteSignIns, siteSignInSites } from '~/devices/SiteSignIns';
import { type Action, useAction } from '~/lib/async/useAction';
import { type Load, useLoad } from '~/lib/async/useLoad';
import { practiceSiteOrigins, practiceSites } from '~/media/practice/page/practiceSites';
import { useSettings } from '~/settings/page/settingsData';
import { useTexts } from '~/settings/page/texts';
import { ActionNote } from '~/shell/ui/feedback/ActionNote';
import { Key } from '~/shell/ui/Key';
import { List, ListRow } from '~/shell/ui/rows/ListRow';
import { Section } from '~/shell/ui/rows/Section';

export const siteSignInTexts = [
  'settings.signIns',
  'settings.signInUnknown',
  'common.loading',
  'settings.signedIn',
  'settings.notSignedIn',
  'settings.readItSignedOut',
  'share.signInDone',
  'settings.signOut',
  'settings.signIn',
  'settings.practiceSignInWhy',
  'settings.facebookBridge',
  'settings.openBridges',
  'settings.bridgeFirst',
  'settings.readItNone',
] as const;

/** The known sites in whose own pages some of the user's practices play. */
async function fetchSitesInUse(signal: AbortSignal): Promise<string[]> {
  // With any embed_play other than 'page' there are no sites to sign in to, whatever the items
  // are. Otherwise only embedded practices count: of one upload and two embeds, the pages of the
  // two embeds are passed on to be turned into origins.
  const { embed_play, items } = await fetchPractice(signal);
  if (embed_play !== 'page') return [];
  return practiceSiteOrigins(items.filter(({ source }) => source === 'embed').map(({ page }) => page));
}

/**
 * The error is tested before the data, so a failed reload reads as unknown even if an earlier
 * answer is still held. Only undefined means loading; a false answer means not signed in.
 */
function stateLabel({ data, error }: Load<boolean>): (typeof siteSignInTexts)[number] {
  if (error) return 'settings.signInUnknown';
  if (data === undefined) return 'common.loading';
  return data ? 'settings.signedIn' : 'settings.notSignedIn';
}

interface SiteRowProps {
  origin: string;
  label: string;
  signIn: string;
  action: Action;
}

function SiteRow({ origin, label, signIn, action }: SiteRowProps) {
  const t = useTexts(siteSignInTexts);
  const state = useLoad(origin, () => practicePlayer.signedIn(origin));
  // An error makes this falsy even over an earlier true, so the key then offers signing in rather
  // than signing out on a stale answer.
  const signedIn = state.data && !state.error;

  const signOut = async () => {
    await practicePlayer.signOut(origin);
    action.setNote(t('settings.readItSignedOut'));
  };
  const press = async () => {
    // The origin names the run, and the same origin is compared with action.running to mark this
    // row's key as busy. The reload has to wait for the run, because the hint and the key follow
    // the loaded state and would otherwise show the answer from before the press.
    await action.run(origin, signedIn ? signOut : () => openSignInPage(signIn, t('share.signInDone')), label);
    state.reload();
  };

  return (
    <ListRow
      label={label}
      hint={t(stateLabel(state))}
      end={
        <Key busy={action.running === origin} waits={action.busy} onClick={press}>
          {t(signedIn ? 'settings.signOut' : 'settings.signIn')}
        </Key>
      }
    />
  );
}

/** The practice sites whose tracks play only for a user who is signed in there. */
function PracticeSignIns() {
  const t = useTexts(siteSignInTexts);
  const origins = useLoad(hasPracticePlayer() ? 'practice sites' : null, fetchSitesInUse).data;
  const action = useAction();
  // An undefined list and an empty one look the same here: no rows, and no hint explaining them
  // either.
  if (!origins?.length) return null;
  return (
    <>
      <List>
        {origins.map((origin) => {
          // An origin without an entry in practiceSites gets no row. The entry itself supplies the
          // label and the sign-in page.
          const site = practiceSites[origin];
          return site && <SiteRow key={origin} origin={origin} {...site} action={action} />;
        })}
      </List>
      <p className="hint">{t('settings.practiceSignInWhy')}</p>
      <ActionNote of={action} />
    </>
  );
}

/** The server's Messenger bridge, whose sign-in to the same site signs the app out of it. */
function BridgeLine() {
  const t = useTexts(siteSignInTexts);
  const { server, chosen, bridges } = useSettings();
  const enabled = useFeature('bridges', server);
  const bridge = useWithChanges(chosen, bridges.data)?.find(isMessengerBridge);
  if (!enabled || !bridge) return null;
  // One login that is up is enough: with two logins of which one is down, the bridge still reads
  // as signed in.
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
  const t = useTexts(siteSignInTexts);
  // The sites that SiteSignIns already covers are left out, so that they are not listed twice.
  const otherSites = useSignedInSites().filter((site) => !siteSignInSites.includes(site));
  const action = useAction();

  const signOut = (site: string) => {
    // The note comes last, so it claims a sign-out only after both the sign-out and the refresh
    // have succeeded.
    const job = async () => {
      await signOutOfSite(site);
      await refreshSiteSignIns();
      action.setNote(t('settings.readItSignedOut'));
    };
    return action.run(site, job, site);
  };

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
