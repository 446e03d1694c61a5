/*
 * Draws two separate Spotify sign-ins: one for the account that the server reads and steers, one
 * for the server acting as a speaker. Each block shows either a sign-out key or a sign-in key,
 * depending on `account.signed_in`, which comes from the form, so a finished change shows only
 * once the form has been read again. They learn of the end of a sign-in differently: the first
 * reads again when the window regains focus, the second has the user paste an address and sends
 * it. Every request runs through the group's one `action`, whose `busy` makes the keys of the
 * block wait.
 */
import { useEffect, useEffectEvent, useState } from 'react';
import {
  finishSpeakerLogin,
  signOutSpeaker,
  signOutSpotify,
  startSpeakerLogin,
  startSpotifyLogin,
} from '~/core/api/account/outsideAccounts';
import { noteAccount, type PersonalGroup } from '~/core/api/settings/settings';
import { openWhenKnown } from '~/core/native/links';
import type { Action } from '~/lib/async/useAction';
import { onPageVisibility } from '~/lib/dom/visibility';
import { AddressField, Keys, Stack } from '~/settings/page/Stack';
import { useSettings } from '~/settings/page/settingsData';
import { useTexts } from '~/settings/page/texts';
import { useFollow } from '~/shell/notices/useFollow';
import { Key } from '~/shell/ui/Key';

/**
 * What both blocks need from the group around them. `account` is non-null here, so the caller must
 * leave a block out when the group has no `spotify` entry.
 */
interface BlockProps {
  account: NonNullable<PersonalGroup['spotify']>;
  /** The group's action. */
  action: Action;
  /** Reads the whole form again. */
  reload: () => Promise<void>;
}

/**
 * One list serves both blocks and the sign-out key. `as const` keeps the exact keys in the type
 * instead of widening them to strings.
 */
export const spotifyTexts = [
  'settings.aboutYouSignOut',
  'settings.spotifyRemoteTitle',
  'settings.spotifyRemoteHint',
  'settings.aboutYouSpotifySignedIn',
  'settings.spotifyRemoteAgain',
  'settings.aboutYouSpotifySignIn',
  'settings.aboutYouSpotifyNeedsId',
  'settings.spotifySpeakerTitle',
  'settings.spotifySpeakerHint',
  'settings.spotifySpeakerOn',
  'settings.spotifySpeakerStopped',
  'settings.spotifySpeakerPasteHint',
  'settings.spotifySpeakerPasteLabel',
  'settings.spotifySpeakerFinish',
] as const;

/**
 * `account` is left out of the inherited props because it means something else here: the name
 * under which `noteAccount` files the account, not the object with its state.
 */
interface SignOutKeyProps extends Omit<BlockProps, 'account'> {
  title: string;
  account: Parameters<typeof noteAccount>[1];
  send: (server: string) => Promise<unknown>;
}

/**
 * Shared by both blocks, which differ only in the request they pass as `send` and in the account
 * name.
 */
function SignOutKey({ title, account, send, action, reload }: SignOutKeyProps) {
  const t = useTexts(spotifyTexts);
  const { current: server } = useSettings();
  // The order matters: the server signs out first, then the account is noted as signed out, then
  // the form is read again. If `send` rejects, the later steps are skipped and the block goes on
  // showing the account as signed in.
  const signOut = async () => {
    await send(server);
    noteAccount(server, account, false);
    await reload();
  };
  return (
    <Keys>
      <Key waits={action.busy} onClick={() => action.run('sign out', signOut, title)}>
        {t('settings.aboutYouSignOut')}
      </Key>
    </Keys>
  );
}

/** The sign-in with which the server reads and steers the user's Spotify. */
export function SpotifyRemote({ account, action, reload, readOn }: BlockProps & { readOn: () => void }) {
  const t = useTexts(spotifyTexts);
  const { current: server } = useSettings();
  const follow = useFollow();
  // Turns true after the first sign-in page has been opened and stays so until the block unmounts.
  // Before that, coming back to the window causes no reading.
  const [opened, setOpened] = useState(false);
  const title = t('settings.spotifyRemoteTitle');

  // The sign-in ends in another window, so the form looks again whenever the user comes back. It may show there late.
  const refresh = useEffectEvent(() => readOn());
  // Listens to both focus and visibility, since a return may bring just one of them; when it
  // brings both, the form is read twice. `refresh` is an effect event, so a new `readOn` on a
  // later render is used without subscribing again.
  useEffect(() => {
    if (!opened) return;
    const onFocus = () => refresh();
    window.addEventListener('focus', onFocus);
    // Visibility also changes when the page is hidden, so only the change to visible counts.
    const stop = onPageVisibility((visible) => visible && refresh());
    return () => {
      window.removeEventListener('focus', onFocus);
      stop();
    };
  }, [opened]);

  const signIn = async () => {
    // The address goes in as a promise, so `openWhenKnown` is called during the click and not
    // after the server's answer.
    await openWhenKnown(
      startSpotifyLogin(server).then(({ url }) => url),
      follow().isAwaited,
    );
    // Reached only when the await succeeds, so a failed start adds no listeners.
    setOpened(true);
  };

  return (
    <>
      <h4>{title}</h4>
      <p className="hint">{t('settings.spotifyRemoteHint')}</p>
      {account.signed_in ? (
        <>
          <p>{t('settings.aboutYouSpotifySignedIn', { name: account.user || 'Spotify' })}</p>
          {account.can_play === false && <p className="settings-warning">{t('settings.spotifyRemoteAgain')}</p>}
          <SignOutKey title={title} account="spotify" send={signOutSpotify} action={action} reload={reload} />
        </>
      ) : (
        <Keys>
          <Key disabled={!account.ready} waits={action.busy} onClick={() => action.run('sign in', signIn, title)}>
            {t('settings.aboutYouSpotifySignIn')}
          </Key>
          {!account.ready && <p className="hint">{t('settings.aboutYouSpotifyNeedsId')}</p>}
        </Keys>
      )}
    </>
  );
}

/** The server as a Spotify speaker. Its sign-in ends at a page that does not load, whose address is pasted here. */
export function SpotifySpeaker({ account, action, reload }: BlockProps) {
  const t = useTexts(spotifyTexts);
  const { current: server, speakerAddress } = useSettings();
  const follow = useFollow();
  // This pair lives in the settings data and not in the block, so the pasted text does not depend
  // on the block staying mounted. Undefined means that no paste is expected and hides the box; an
  // empty string shows it empty.
  const [pasted, setPasted] = speakerAddress;
  // Spaces around a pasted address are dropped, and a paste of spaces alone counts as empty, which
  // keeps the finish key disabled.
  const address = pasted?.trim() ?? '';
  const title = t('settings.spotifySpeakerTitle', { name: account.name || 'Spotify' });

  const signIn = async () => {
    await openWhenKnown(
      startSpeakerLogin(server).then(({ url }) => url),
      follow().isAwaited,
    );
    // Opens the paste box, and empties it when the sign-in is started a second time, because the
    // earlier address belonged to the earlier attempt.
    setPasted('');
  };
  // The box is closed only after the server has accepted the address. When it refuses, the text
  // stays in place and can be corrected or sent again.
  const finish = async () => {
    await finishSpeakerLogin(address, server);
    noteAccount(server, 'spotify_speaker', true);
    setPasted(undefined);
    await reload();
  };

  return (
    <>
      <h4>{title}</h4>
      <p className="hint">{t('settings.spotifySpeakerHint')}</p>
      {account.signed_in ? (
        <>
          <p>{t(account.running ? 'settings.spotifySpeakerOn' : 'settings.spotifySpeakerStopped')}</p>
          <SignOutKey title={title} account="spotify_speaker" send={signOutSpeaker} action={action} reload={reload} />
        </>
      ) : (
        <Keys>
          <Key waits={action.busy} onClick={() => action.run('sign in', signIn, title)}>
            {t('settings.aboutYouSpotifySignIn')}
          </Key>
        </Keys>
      )}
      {!account.signed_in && pasted !== undefined && (
        <Stack onSubmit={() => action.run('finish', finish, title)}>
          <p className="hint">{t('settings.spotifySpeakerPasteHint')}</p>
          <AddressField
            label={t('settings.spotifySpeakerPasteLabel')}
            placeholder="http://127.0.0.1:8898/login?code=…"
            value={pasted}
            waits={action.busy}
            onChange={setPasted}
          />
          <Keys>
            <Key type="submit" look="primary" disabled={!address} waits={action.busy}>
              {t('settings.spotifySpeakerFinish')}
            </Key>
          </Keys>
        </Stack>
      )}
    </>
  );
}
