/*
 * Shows a sign-in row for each practice site the user's items need, and nothing if there is none.
 * The origins are loaded first, then each row asks the native player whether it is signed in to
 * its own origin. All rows share one action, so while one signs in or out the others wait, and a
 * single note below the list reports the outcome.
 */
import { fetchPractice } from '~/core/api/media/practice';
import { hasPracticePlayer, practicePlayer } from '~/core/native/players/practicePlayer';
import { openSignInPage } from '~/core/native/sites/readIt';
import { type TextKey, useTranslate } from '~/i18n/runtime';
import { type Action, useAction } from '~/lib/async/useAction';
import { type Load, useLoad } from '~/lib/async/useLoad';
import { practiceSiteOrigins, practiceSites } from '~/media/practice/page/practiceSites';
import { ActionNote } from '~/shell/ui/feedback/ActionNote';
import { Key } from '~/shell/ui/Key';
import { List, ListRow } from '~/shell/ui/rows/ListRow';

/** The known sites in whose own pages some of the user's practices play. */
async function fetchSitesInUse(signal: AbortSignal): Promise<string[]> {
  const { embed_play, items } = await fetchPractice(signal);
  // Sign-ins matter here only if embeds play in the site's own page; with another setting the list
  // stays empty.
  if (embed_play !== 'page') return [];
  return practiceSiteOrigins(items.filter(({ source }) => source === 'embed').map(({ page }) => page));
}

/**
 * The error is tested first, so a failed check reads as unknown even if an earlier answer is still
 * held. Undefined data means no answer yet, which differs from false.
 */
function stateLabel({ data, error }: Load<boolean>): TextKey {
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
  const t = useTranslate();
  const state = useLoad(origin, () => practicePlayer.signedIn(origin));
  // While loading or after an error this is falsy, so the key offers to sign in.
  const signedIn = state.data && !state.error;

  const signOut = async () => {
    await practicePlayer.signOut(origin);
    action.setNote(t('settings.readItSignedOut'));
  };
  const press = async () => {
    await action.run(origin, signedIn ? signOut : () => openSignInPage(signIn, t('share.signInDone')));
    // The check runs again once the action has ended, because the hint and the key's label both
    // come from its answer.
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
export function PracticeSignIns() {
  const t = useTranslate();
  const origins = useLoad(hasPracticePlayer() ? 'practice sites' : null, fetchSitesInUse).data;
  const action = useAction();
  if (!origins?.length) return null;
  return (
    <>
      <List>
        {origins.map((origin) => {
          // An origin without an entry in `practiceSites` gets no row, as its label and sign-in
          // page come from there.
          const site = practiceSites[origin];
          return site && <SiteRow key={origin} origin={origin} {...site} action={action} />;
        })}
      </List>
      <p className="hint">{t('settings.practiceSignInWhy')}</p>
      <ActionNote of={action} />
    </>
  );
}
