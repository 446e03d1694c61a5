import { useState } from 'react';
import { answerShellSignin } from '~/core/api/devices/shellSignins';
import { errorText } from '~/core/net/apiError';
import { useCurrentServerBase } from '~/core/pairing/pairings';
import { useTranslate } from '~/i18n/runtime';
import { useVisiblePoller } from '~/lib/async/poller';
import { createStore, useStore } from '~/lib/store';
import { Key } from '~/shell/ui/Key';
import { type ListedSignin, listShellSignins, signinKey } from './listedSignins';
import './signins.css';

const pollMs = 5_000;

/** Requests answered on this device stay hidden, even while their server still lists them. */
const answered = createStore<string[]>([]);

/** Lets the user approve, from any screen, an assistant that asks to use the shell of a server. */
export function ShellSigninBanner() {
  const t = useTranslate();
  const current = useCurrentServerBase();
  const [listed, setListed] = useState<ListedSignin[]>([]);
  const handled = useStore(answered);
  const [action, setAction] = useState<'approve' | 'deny'>();
  const [error, setError] = useState('');
  useVisiblePoller(
    async () => setListed(await listShellSignins()),
    () => pollMs,
    true,
    [current],
  );

  const open = listed.filter((signin) => !handled.includes(signinKey(signin)));
  const [first] = open;
  if (!first) return null;

  const answer = async (choice: 'approve' | 'deny') => {
    setAction(choice);
    setError('');
    try {
      await answerShellSignin(first.id, choice === 'approve', first.base);
      answered.set((keys) => [...keys, signinKey(first)]);
    } catch (failure) {
      setError(errorText(failure));
    }
    setAction(undefined);
  };
  const more = open.length - 1;
  return (
    <div className="signin-banner" role="alert" data-signin={first.id}>
      <p>{t.rich('home.signinWho', { client: <strong>{first.client || t('home.signinSomeone')}</strong> })}</p>
      <p className="hint">
        {t('home.signinCodeLabel')} <code>{first.code}</code>
        {first.server && ` · ${first.server}`}
        {more > 0 && ` · +${more}`}
      </p>
      <div className="signin-keys">
        <Key look="primary" disabled={action !== undefined} onClick={() => answer('approve')}>
          {action === 'approve' ? '…' : t('home.signinApprove')}
        </Key>
        <Key disabled={action !== undefined} onClick={() => answer('deny')}>
          {action === 'deny' ? '…' : t('home.signinDeny')}
        </Key>
      </div>
      {error && <p className="error">{error}</p>}
    </div>
  );
}
