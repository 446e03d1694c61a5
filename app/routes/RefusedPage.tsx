/*
 * Offers the ways out when a device is not paired, or its current server refuses it. Without a
 * server it links to pairing; otherwise one shared action either retries the refused server or
 * switches to another one in use. Neither handler navigates: the app's frame shows this page while
 * the server counts as unpaired, and replaces it when that changes.
 */
import { Link } from 'react-router';
import { fetchMe } from '~/core/api/account/account';
import { withQuery } from '~/core/net/call';
import { useServersInUse } from '~/core/servers/pairingHooks';
import { switchPairing } from '~/core/servers/pairings';
import { useTranslate } from '~/i18n/runtime';
import { useAction } from '~/lib/async/useAction';
import { Key } from '~/shell/ui/Key';
import { KeyRow } from '~/shell/ui/KeyRow';
import { Note } from '~/shell/ui/Note';
import { PlainPage } from './PlainPage';

/** Stands in for a screen whose server has unpaired this device, until a request succeeds there, or that has no server. */
export function RefusedPage() {
  const t = useTranslate();
  // `running` holds the name of the current run, 'retry' or a server's base, so just the pressed
  // key looks busy while `busy` makes the others wait too.
  const { running, busy, error, run } = useAction({ quiet: true });
  // The first server is the current one, the one that refused; with none in use it is undefined.
  const [server, ...others] = useServersInUse();
  if (!server) {
    return (
      <PlainPage>
        <p>{t('settings.notPaired')}</p>
        <Link className="key primary" to="/pairing">
          {t('settings.pairThisDevice')}
        </Link>
      </PlainPage>
    );
  }
  return (
    <PlainPage>
      <p role="alert">{t('profile.refused', { server: server.name })}</p>
      <KeyRow>
        <Key
          look="primary"
          busy={running === 'retry'}
          waits={busy}
          onClick={() => run('retry', () => fetchMe(server.base))}
        >
          {t('common.retry')}
        </Key>
        {/* The same address, so that the new pairing replaces the old one. */}
        <Link className="key" to={withQuery('/pairing', { server: server.base })}>
          {t('settings.pairAgain')}
        </Link>
        {others.map(({ base, name }) => (
          <Key key={base} busy={running === base} waits={busy} onClick={() => run(base, () => switchPairing(base))}>
            {t('profile.useOther', { server: name })}
          </Key>
        ))}
      </KeyRow>
      {error && <Note failed>{error.message}</Note>}
    </PlainPage>
  );
}
