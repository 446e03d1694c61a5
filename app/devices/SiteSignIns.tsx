/*
 * Lists a fixed set of social sites and lets the user sign the app in to each or out of it. The
 * rows take their state from the shared list of signed-in sites, which is read again on mount and
 * after a change. A press runs through one shared action, so the keys of all rows wait while it is
 * busy, and the outcome goes to the parent as a note.
 */
import { useEffect } from 'react';
import { errorText } from '~/core/model/apiError';
import {
  facebookSite,
  refreshSiteSignIns,
  signInToSite,
  signOutOfSite,
  siteHost,
  useSignedInSites,
} from '~/core/native/sites/readIt';
import { type TextKey, useTranslate } from '~/i18n/runtime';
import { useAction } from '~/lib/async/useAction';
import { Key } from '~/shell/ui/Key';
import { List, ListRow } from '~/shell/ui/rows/ListRow';

const social = (signInPage: string, label: TextKey) => ({ site: siteHost(signInPage), signInPage, label });

/** The social sites whose pages the app opens signed in. */
const socialSites = [
  social('https://www.facebook.com/', 'settings.facebookInApp'),
  social('https://www.instagram.com/', 'settings.instagramInApp'),
  social('https://x.com/', 'settings.xInApp'),
  social('https://www.linkedin.com/', 'settings.linkedinInApp'),
  social('https://www.reddit.com/', 'settings.redditInApp'),
];

/**
 * This and the labels below come from the same array in the same order, so an index means the same
 * site in both.
 */
export const siteSignInSites = socialSites.map(({ site }) => site);
export const siteSignInLabels = socialSites.map(({ label }) => label);

interface SiteSignInsProps {
  /** Told what to show under the rows: nothing when an action starts, then how it went. */
  onNote: (text: string, failed?: boolean) => void;
}

/** A row for each social site, with a key that signs the app in to it or out of it. */
export function SiteSignIns({ onNote }: SiteSignInsProps) {
  const t = useTranslate();
  const signedInSites = useSignedInSites();
  const action = useAction();
  useEffect(() => void refreshSiteSignIns(siteSignInSites), []);

  const run = (site: string, label: string, change: () => Promise<void>, doneNote: string) => {
    const job = () => {
      // Clears the note of the action before, so an old failure doesn't stand beside a new
      // attempt.
      onNote('');
      return change()
        .then(() => refreshSiteSignIns(siteSignInSites))
        .then(
          () => onNote(doneNote),
          (failure) => {
            // Reached when the change fails and also when the refresh after it does, so the
            // success note waits for both.
            onNote(errorText(failure), true);
            // Thrown again so that the action sees the failure too, not a job that went well.
            throw failure;
          },
        );
    };
    // The site is the action's key: the row that matches it shows the ellipsis.
    return action.run(site, job, label);
  };

  return (
    <List>
      {socialSites.map(({ site, signInPage, label }) => {
        const signedIn = signedInSites.includes(site);
        // Success has an empty note here, as the row itself turns to signed in.
        const signIn = () => run(site, t(label), () => signInToSite(signInPage, t('share.signInDone')), '');
        const signOut = () => run(site, t(label), () => signOutOfSite(site), t('settings.readItSignedOut'));
        return (
          <ListRow
            key={site}
            label={t(label)}
            hint={t(signedIn ? 'settings.signedIn' : 'settings.notSignedIn')}
            testId={site === facebookSite ? 'sign-in-facebook' : 'sign-in-social'}
            data-site={site}
            data-signed-in={signedIn ? '1' : '0'}
            end={
              <Key waits={action.busy} onClick={signedIn ? signOut : signIn}>
                {action.running === site ? '…' : t(signedIn ? 'settings.signOut' : 'settings.signIn')}
              </Key>
            }
          />
        );
      })}
    </List>
  );
}
