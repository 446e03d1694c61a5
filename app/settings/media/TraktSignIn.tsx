import { useEffect, useEffectEvent, useState } from 'react';
import { finishTraktLogin, startTraktLogin, type TraktLogin } from '~/core/api/account/outsideAccounts';
import { openExternal } from '~/core/native/links';
import { authorizeInSite, canAuthorizeInSite } from '~/core/native/sites/readIt';
import { isWebAddress } from '~/core/native/webAddress';
import { withoutSlash } from '~/core/servers/serverBase';
import { useAction } from '~/lib/async/useAction';
import { systemClock } from '~/lib/time';
import { AddressField, ErrorLine, Keys, Stack } from '~/settings/page/Stack';
import { useTexts } from '~/settings/page/texts';
import { useFollow } from '~/shell/notices/useFollow';
import { Key } from '~/shell/ui/Key';
import { Note } from '~/shell/ui/Note';
import { waitForCode } from './waitForCode';

export const traktSignInTexts = [
  'settings.traktCodeHint',
  'settings.traktOpen',
  'common.cancel',
  'settings.traktWaiting',
  'settings.traktNotYet',
  'settings.traktConnect',
  'settings.traktPasteHint',
  'settings.traktOpenAgain',
  'settings.traktPasteLabel',
  'settings.traktFinishing',
  'settings.traktFinish',
] as const;

/** Opens the sign-in page. Returns the address at which it ended, where the app's own window can tell. */
async function openSignIn({ url, redirect_uri }: TraktLogin, closeLabel: string): Promise<string | undefined> {
  try {
    if (canAuthorizeInSite() && isWebAddress(url)) return await authorizeInSite(url, redirect_uri, closeLabel);
  } catch {
    // The browser can still do it, and the user pastes the address.
  }
  await openExternal(url);
  return undefined;
}

interface CodeStepProps {
  flow: TraktLogin;
  onSignedIn: (user: string) => void;
  /** With an error when a check has failed, without one when the user cancels. */
  onEnd: (error?: Error) => void;
}

/** A check that is not answered may not hold up the next one for long. */
const checkLimitMs = 15_000;

/** The code to enter at Trakt, while the server is asked again and again whether that has happened. */
function CodeStep({ flow, onSignedIn, onEnd }: CodeStepProps) {
  const t = useTexts(traktSignInTexts);
  const signedIn = useEffectEvent(onSignedIn);
  const failed = useEffectEvent(onEnd);
  const [lost, setLost] = useState<Error>();
  useEffect(
    () =>
      waitForCode(flow.interval, {
        clock: systemClock,
        check: () => finishTraktLogin(undefined, { limitMs: checkLimitMs }),
        onSignedIn: (user) => signedIn(user),
        onLost: setLost,
        onFailed: (error) => failed(error),
      }),
    [flow],
  );
  return (
    <Stack>
      <p className="hint">{t('settings.traktCodeHint')}</p>
      <p className="settings-code trakt-code">{flow.user_code}</p>
      <Keys>
        <Key look="primary" onClick={() => openExternal(flow.verification_url)}>
          {t('settings.traktOpen', { url: flow.verification_url.replace(/^https?:\/\//, '') })}
        </Key>
        <Key onClick={() => onEnd()}>{t('common.cancel')}</Key>
      </Keys>
      {lost ? <Note failed>{lost.message}</Note> : <Note>{t('settings.traktWaiting')}</Note>}
    </Stack>
  );
}

interface TraktSignInProps {
  /** A sign-in that the server still waits for, from an earlier visit. */
  pending: TraktLogin | undefined;
  onStarted: (login: TraktLogin) => void;
  onSignedIn: (user: string) => void;
  /** It may have worked all the same, if an answer got lost. */
  onFailed: () => void;
}

/** Signs the server in to Trakt: with a code, or through a page whose last address comes back here. */
export function TraktSignIn({ pending, onStarted, onSignedIn, onFailed }: TraktSignInProps) {
  const t = useTexts(traktSignInTexts);
  const [flow, setFlow] = useState(pending);
  const [pasted, setPasted] = useState('');
  const action = useAction();
  const follow = useFollow();

  const finish = async (address: string) => {
    const job = async () => {
      const { signed_in, user } = await finishTraktLogin(address.trim());
      if (signed_in) onSignedIn(user);
      else action.setError(t('settings.traktNotYet'));
    };
    if (!(await action.run('finish', job, t('settings.traktConnect')))) onFailed();
  };
  const open = async (started: TraktLogin) => {
    const reached = await openSignIn(started, t('common.cancel'));
    if (reached) await finish(reached);
  };
  const connect = () =>
    action.run('start', async () => {
      const followed = follow();
      const started = await startTraktLogin();
      setFlow(started);
      onStarted(started);
      if (started.flow === 'pkce' && followed.isAwaited()) void open(started);
    });
  const end = (error?: Error) => {
    setFlow(undefined);
    setPasted('');
    if (!error) return action.setNote();
    action.setError(error.message);
    onFailed();
  };

  const connectKey = (
    <Keys>
      <Key look="primary" waits={action.busy} onClick={connect}>
        {t('settings.traktConnect')}
      </Key>
    </Keys>
  );

  if (flow?.flow === 'device') return <CodeStep flow={flow} onSignedIn={onSignedIn} onEnd={end} />;
  if (flow?.flow !== 'pkce') {
    return (
      <Stack>
        {connectKey}
        <ErrorLine text={action.error?.message} />
      </Stack>
    );
  }

  const finishing = action.running === 'finish';
  return (
    <Stack onSubmit={() => finish(pasted)}>
      <p className="hint">{t('settings.traktPasteHint', { redirect: flow.redirect_uri })}</p>
      <Key look="link" waits={action.busy} onClick={() => open(flow)}>
        {t('settings.traktOpenAgain')}
      </Key>
      <AddressField
        label={t('settings.traktPasteLabel')}
        placeholder={`${withoutSlash(flow.redirect_uri)}/?code=…`}
        value={pasted}
        waits={finishing}
        onChange={setPasted}
      />
      <Keys>
        <Key type="submit" look="primary" busy={finishing} disabled={!pasted.trim()} waits={action.busy}>
          {t(finishing ? 'settings.traktFinishing' : 'settings.traktFinish')}
        </Key>
        <Key onClick={() => end()}>{t('common.cancel')}</Key>
      </Keys>
      {finishing && !pasted && <Note>{t('settings.traktFinishing')}</Note>}
      <ErrorLine text={action.error?.message} />
      {/no sign-in is waiting/i.test(action.error?.message ?? '') && connectKey}
    </Stack>
  );
}
