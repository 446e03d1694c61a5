/*
 * Puts the question whether a newly paired server and an earlier one are the same, and passes the
 * answer on to the pairing state. A yes runs claim.accept(), lets afterPairing turn its result
 * into an update and hands that to deps.update; a no sends claimRefused at once. An error on the
 * way to a yes is shown on this view, under the question.
 */
import type { ServerClaim } from '~/core/pairing/pair/storeAnswer';
import { hostOf } from '~/core/servers/serverBase';
import { useTranslate } from '~/i18n/runtime';
import { useAction } from '~/lib/async/useAction';
import { Confirm } from '~/shell/ui/feedback/Confirm';
import { GrantKeys } from '~/shell/ui/GrantKeys';
import { Note } from '~/shell/ui/Note';
import { afterPairing } from './outcome';
import { PairingBar } from './PairingBar';
import type { PairingDeps } from './pairingState';

/** Asks whether a new server is the paired one that it claims to be. Until the user says so, both stay paired. */
export function ClaimView({ claim, deps }: { claim: ServerClaim; deps: PairingDeps }) {
  const t = useTranslate();
  const action = useAction();
  const { known, newBase } = claim;
  const oldAddress = hostOf(known.server.base);
  // The update comes last, after both awaits: if claim.accept() or afterPairing rejects,
  // deps.update isn't called and the question stays.
  const accept = () =>
    action.run('accept', async () => deps.update(await afterPairing(await claim.accept(), deps.demo)));
  return (
    <>
      <PairingBar title={t(deps.adding ? 'settings.addServer' : 'settings.pairThisDevice')} />
      <main className="settings pair-wait" data-testid="server-claim">
        <Note>{deps.state.status}</Note>
        <GrantKeys of={newBase}>
          <Confirm
            question={t('pairing.sameServer', {
              server: known.server.name || oldAddress,
              old: oldAddress,
              new: hostOf(newBase),
            })}
            confirmLabel={t('pairing.sameServerYes')}
            cancelLabel={t('pairing.sameServerNo')}
            busy={action.busy}
            onConfirm={accept}
            onCancel={() => deps.update({ type: 'claimRefused' })}
          />
        </GrantKeys>
        {action.error && <Note failed>{action.error.message}</Note>}
      </main>
    </>
  );
}
