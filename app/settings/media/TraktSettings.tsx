/*
 * Shows the Trakt account and, once the server is set up for it, the apps in which a title can
 * open. The account on screen is the loaded answer with locally noted changes laid over it, both
 * held per server. Account and TraktSignIn do not store anything about the account themselves:
 * they report a started sign-in, a change or a failure upwards, and Trakt notes it or reads the
 * account again. Each app row saves its own two settings and merges the answer into the shared
 * watch settings.
 */
import {
  fetchTraktAccount,
  signOutTrakt,
  type TraktAccount,
  type TraktLogin,
} from '~/core/api/account/outsideAccounts';
import { fetchWatchSettings, setWatchOpenIn, setWatchOpenInMode, type WatchSettings } from '~/core/api/media/watch';
import { unlessRefused } from '~/core/model/apiError';
import { refreshFeaturesOf } from '~/core/net/features/features';
import { changesOver } from '~/core/net/routing/changesOver';
import { shownServer, useServiceKey } from '~/core/net/routing/serviceServers';
import { useReadingOn } from '~/devices/useReadingOn';
import { useAction } from '~/lib/async/useAction';
import { useLoad } from '~/lib/async/useLoad';
import { useSaved } from '~/lib/async/useSaved';
import { Keys, Stack } from '~/settings/page/Stack';
import { useSettings } from '~/settings/page/settingsData';
import { useTexts } from '~/settings/page/texts';
import { ActionNote } from '~/shell/ui/feedback/ActionNote';
import { LoadState } from '~/shell/ui/feedback/LoadState';
import { Key } from '~/shell/ui/Key';
import { Section } from '~/shell/ui/rows/Section';
import { SelectRow } from '~/shell/ui/rows/SelectRow';
import { SwitchRow } from '~/shell/ui/rows/SwitchRow';
import { TraktSignIn } from './TraktSignIn';

export const traktTexts = [
  'settings.trakt',
  'settings.watchOpenIn',
  'settings.watchOpenInHint',
  'settings.watchOpenInMode',
  'settings.watchOpenInModeApp',
  'settings.watchOpenInModePage',
  'settings.watchOpenInModeHint',
  'settings.traktNotSetUp',
  'settings.traktSignedIn',
  'settings.traktSignedInPlain',
  'settings.aboutYouSignOut',
  'settings.traktHint',
] as const;

/** Whether a title's page offers to open it in another app, and how. */
function OpenInRows({ app }: { app: WatchSettings['open_in'][number] }) {
  const t = useTexts(traktTexts);
  const { watch } = useSettings();
  // Finds this row's app in an answer; undefined if the server no longer lists it.
  const stored = ({ open_in }: WatchSettings) => open_in.find(({ id }) => id === app.id);
  /** The row reads it again when the user comes back to it. Another row's answer may be newer. */
  const take = (answer: WatchSettings) => {
    // If the app is missing from the answer, the row falls back to the entry it was drawn with, so
    // that there is a value to return.
    const saved = stored(answer) ?? app;
    watch.setData((now) => ({ ...now, open_in: now.open_in.map((one) => (one.id === app.id ? saved : one)) }));
    return saved;
  };
  // The save resolves to what the server has stored, not to what was asked for. The third argument
  // reads the same value afresh from the server.
  const offered = useSaved(
    app.on,
    async (on) => take(await setWatchOpenIn(app.id, on)).on,
    unlessRefused(async () => stored(await fetchWatchSettings())?.on),
  );
  // The mode is saved apart from the switch, so an error appears at the row it belongs to.
  const mode = useSaved(
    app.mode,
    async (next) => take(await setWatchOpenInMode(app.id, next)).mode,
    unlessRefused(async () => stored(await fetchWatchSettings())?.mode),
  );
  const name = app.label;
  // The mode row needs the switch on and an app that knows the mode 'page'; otherwise there is
  // nothing to choose. A stored mode other than 'page' shows as 'app'.
  return (
    <>
      <SwitchRow
        label={t('settings.watchOpenIn', { name })}
        hint={t('settings.watchOpenInHint', { name })}
        checked={offered.value}
        error={offered.error}
        onChange={offered.set}
      />
      {offered.value && app.modes.includes('page') && (
        <Stack>
          <SelectRow
            label={t('settings.watchOpenInMode', { name })}
            value={mode.value === 'page' ? 'page' : 'app'}
            error={mode.error}
            onChange={mode.set}
            options={[
              { value: 'app', label: t('settings.watchOpenInModeApp', { name }) },
              { value: 'page', label: t('settings.watchOpenInModePage') },
            ]}
          />
          <p className="hint">{t('settings.watchOpenInModeHint', { name })}</p>
        </Stack>
      )}
    </>
  );
}

/**
 * Account changes nothing by itself: its owner gets a started sign-in, the account after a change,
 * and word of a failure.
 */
interface AccountProps {
  account: TraktAccount;
  onStarted: (login: TraktLogin) => void;
  onChange: (account: TraktAccount) => void;
  /** A change has failed. It may have worked all the same, if an answer got lost. */
  onFailed: () => void;
}

function Account({ account, onStarted, onChange, onFailed }: AccountProps) {
  const t = useTexts(traktTexts);
  const action = useAction();
  const signOut = async () => {
    // The account returned by signing out goes to onChange inside the job, so an error on the way
    // counts as a failed job and leads to onFailed.
    if (!(await action.run('sign out', () => signOutTrakt().then(onChange)))) onFailed();
  };
  // This comes before the sign-in test, because a server without the setup could not start a
  // sign-in.
  if (!account.set_up) return <p className="hint">{t('settings.traktNotSetUp')}</p>;
  if (!account.signed_in) {
    return (
      <TraktSignIn
        pending={account.pending}
        onStarted={onStarted}
        onFailed={onFailed}
        onSignedIn={(user) => onChange({ set_up: true, signed_in: true, user, pending: undefined })}
      />
    );
  }
  return (
    <Stack>
      <p>{account.user ? t('settings.traktSignedIn', { name: account.user }) : t('settings.traktSignedInPlain')}</p>
      <Keys>
        <Key waits={action.busy} onClick={signOut}>
          {t('settings.aboutYouSignOut')}
        </Key>
      </Keys>
      <ActionNote of={action} />
    </Stack>
  );
}

/**
 * Held by the module and not by the component, so the noted changes outlast a visit to this page.
 */
const accounts = changesOver<TraktAccount>();

function Trakt() {
  const t = useTexts(traktTexts);
  const server = shownServer('/watch');
  const load = useLoad('trakt', (signal) => accounts.read(server, () => fetchTraktAccount(signal)));
  const readOn = useReadingOn(load);
  const account = accounts.useOver(server, load.data);
  const { data: apps } = useSettings().watch;

  // A started sign-in is noted so that it can be resumed on a later visit. An account that is
  // already signed in stays as it is, or a late report would add a pending sign-in to it.
  const noteStarted = (pending: TraktLogin) =>
    accounts.note(server, (now) => (now.signed_in ? now : { ...now, pending }));
  const changeAccount = (next: TraktAccount) => {
    // The new account is taken only when it changes whether the user is signed in. If a sign-in is
    // reported twice, the second report leaves the first account, with its user name, in place.
    accounts.note(server, (now) => (now.signed_in === next.signed_in ? now : next));
    // The media screens learn of the sign-in through the server's flags.
    void refreshFeaturesOf(server, true);
  };

  return (
    <Section title={t('settings.trakt')}>
      <p className="hint">{t('settings.traktHint')}</p>
      <LoadState of={load} />
      {account && <Account account={account} onStarted={noteStarted} onChange={changeAccount} onFailed={readOn} />}
      {account?.set_up && apps?.open_in.map((app) => <OpenInRows key={app.id} app={app} />)}
    </Section>
  );
}

/** The Trakt account that supplies the user's movies and shows, and the apps in which a title opens. */
export const TraktSettings = () => <Trakt key={useServiceKey()} />;
