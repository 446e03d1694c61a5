/*
 * Polls for pending shell sign-ins and shows the first one that has not been answered here, with a
 * count of the others. An answer goes to the server that listed the request. The request's key
 * then joins a store outside the components, which filters the polled list, so the next request
 * can take its place before another poll.
 */
import { useState } from 'react';
import { answerShellSignin } from '~/core/api/devices/shellSignins';
import { useCurrentServerBase } from '~/core/pairing/pairings';
import { useTranslate } from '~/i18n/runtime';
import { useVisiblePoller } from '~/lib/async/poller';
import { useAction } from '~/lib/async/useAction';
import { createStore, useStore } from '~/lib/store';
import { Key } from '~/shell/ui/Key';
import { type ListedSignin, listShellSignins, signinKey } from './listedSignins';
import './signins.css';

const pollMs = 5_000;

/** Requests answered on this device stay hidden, even while their server still lists them. */
const answered = createStore<string[]>([]);

/** One request, with how many more there are. */
function SigninRequest({ signin, more }: { signin: ListedSignin; more: number }) {
  const t = useTranslate();
  const { running, busy, error, run } = useAction();
  const { id, base, client, code, server } = signin;
  const answer = (choice: 'approve' | 'deny') =>
    run(choice, async () => {
      await answerShellSignin(id, choice === 'approve', base);
      // Reached only when the server has taken the answer, so after a failure the request stays on
      // screen with its error and can be answered again.
      answered.set((keys) => [...keys, signinKey(signin)]);
    });
  return (
    <div className="signin-banner" role="alert" data-signin={id}>
      <p>{t.rich('home.signinWho', { client: <strong>{client || t('home.signinSomeone')}</strong> })}</p>
      <p className="hint">
        {t('home.signinCodeLabel')} <code>{code}</code>
        {server && ` · ${server}`}
        {more > 0 && ` · +${more}`}
      </p>
      <div className="signin-keys">
        <Key look="primary" disabled={busy} onClick={() => answer('approve')}>
          {running === 'approve' ? '…' : t('home.signinApprove')}
        </Key>
        <Key disabled={busy} onClick={() => answer('deny')}>
          {running === 'deny' ? '…' : t('home.signinDeny')}
        </Key>
      </div>
      {error && <p className="error">{error.message}</p>}
    </div>
  );
}

/** Lets the user approve, from any screen, an assistant that asks to use the shell of a server. */
export function ShellSigninBanner() {
  const current = useCurrentServerBase();
  const [listed, setListed] = useState<ListedSignin[]>([]);
  const handled = useStore(answered);
  useVisiblePoller(
    async (signal) => {
      const signins = await listShellSignins(signal);
      // A result that arrives after its poll was aborted must not replace the list.
      if (!signal.aborted) setListed(signins);
    },
    () => pollMs,
    true,
    [current],
  );
  const open = listed.filter((signin) => !handled.includes(signinKey(signin)));
  // The key gives each request a fresh component, so the error or running state of one never shows
  // on the next. With three open requests, `more` is 2; with none, nothing is rendered.
  return open[0] && <SigninRequest key={signinKey(open[0])} signin={open[0]} more={open.length - 1} />;
}
