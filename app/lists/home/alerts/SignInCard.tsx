import { answerShellSignin } from '~/core/api/devices/shellSignins';
import type { ShellSigninRequest } from '~/core/sessions/reads/dashboardAnswer';
import { useTranslate } from '~/i18n/runtime';
import { useAction } from '~/lib/async/useAction';
import { ServerChip } from '~/lists/home/rows/rowParts';
import { ActionNote } from '~/shell/ui/feedback/ActionNote';
import { Key } from '~/shell/ui/Key';

/** An assistant that asks to use a server's shell, with the code to compare before approving. */
export function SignInCard({ request, onDone }: { request: ShellSigninRequest; onDone: () => void }) {
  const t = useTranslate();
  const action = useAction();
  const { id, client, host, code, server } = request;

  const answer = (choice: 'approve' | 'deny') =>
    action.run(choice, async () => {
      await answerShellSignin(id, choice === 'approve', server?.base);
      action.setNote(t(choice === 'approve' ? 'home.signinApproved' : 'home.signinDenied'));
      onDone();
    });
  return (
    <article className="dash-card signin-card" data-signin={id}>
      <div>
        <p>
          {t.rich('home.signinWho', { client: <strong>{client || t('home.signinSomeone')}</strong> })}{' '}
          <ServerChip server={server} />
        </p>
        <p className="hint">{t('home.signinHost', { host: host || '?' })}</p>
      </div>
      <p className="signin-code">
        <span className="hint">{t('home.signinCodeLabel')}</span> <code>{code}</code>
      </p>
      <p className="hint">{t('home.signinHint')}</p>
      {!action.note && (
        <div className="dash-keys">
          <Key look="primary" disabled={action.busy} onClick={() => answer('approve')}>
            {action.running === 'approve' ? '…' : t('home.signinApprove')}
          </Key>
          <Key disabled={action.busy} onClick={() => answer('deny')}>
            {action.running === 'deny' ? '…' : t('home.signinDeny')}
          </Key>
        </div>
      )}
      <ActionNote of={action} />
    </article>
  );
}
