import type { FormEvent } from 'react';
import type { AccountServer } from '~/core/api/account/account';
import type { SignInAccount } from '~/core/pairing/pair/signIn';
import { useTranslate } from '~/i18n/runtime';
import type { ServerOffer } from '~/shell/pairing/flows/useServerCheck';
import { PairingBar } from '~/shell/pairing/PairingBar';
import type { PairingDeps } from '~/shell/pairing/pairingState';
import type { Visit } from '~/shell/pairing/visit';
import { Field, verbatimInput } from '~/shell/ui/Field';
import { GrantKeys } from '~/shell/ui/GrantKeys';
import { Key } from '~/shell/ui/Key';
import { Note } from '~/shell/ui/Note';
import { AccountKeys } from './AccountKeys';
import { ComputerName } from './ComputerName';
import { FormLead } from './FormLead';
import { OtherMethods } from './OtherMethods';

const Or = () => <p className="pair-or">{useTranslate()('pairing.or')}</p>;

export interface PairFormProps {
  visit: Visit;
  deps: PairingDeps;
  servers: AccountServer[];
  /** What the server in the form offers. */
  offer: ServerOffer;
  onSubmit: () => void;
  onScan: () => void;
  onAskPhone: () => void;
  /** Signs in to a server with an account. */
  onSignIn: (server: string, shown?: SignInAccount) => void;
}

function backOf({ demo, firstRun, adding }: Visit): string {
  if (demo) return '/';
  if (firstRun) return '/welcome';
  return adding ? '/settings/device' : '/settings';
}

/** All pairing methods, from the easiest to the one that needs the most typing. */
export function PairForm(props: PairFormProps) {
  const { visit, deps, onSubmit } = props;
  const { state, update } = deps;
  const t = useTranslate();
  const submit = (event: FormEvent) => {
    event.preventDefault();
    if (!state.busy) onSubmit();
  };
  const hasSomething = Boolean(state.link || state.code);
  // The footer sticks as soon as it has a message or something to submit.
  const isFooterSticky = hasSomething || Boolean(state.joinEnded || state.error || state.status);
  const hasEasierWay = (visit.firstRun || visit.enrol !== '') && !hasSomething;
  const submitKey = (
    <Key type="submit" look={hasEasierWay ? 'plain' : 'primary'} busy={state.busy}>
      {t(state.busy ? 'pairing.pairing' : 'pairing.pair')}
    </Key>
  );
  return (
    <>
      <PairingBar
        title={t(visit.adding ? 'settings.addServer' : 'settings.pairThisDevice')}
        back={backOf(visit)}
        backTitle={visit.demo ? t('pairing.backToDemo') : undefined}
      />
      <main>
        <form className="settings pairing" onSubmit={submit} noValidate>
          <FormLead visit={visit} confirm={visit.mustConfirm ? (state.opened?.server ?? '') : ''} />
          <OtherMethods {...props} isMain={visit.firstRun && !hasSomething && !visit.signInTo} />
          <ComputerName />
          <Field
            label={t('settings.serverAddress')}
            placeholder="http://…:8781"
            inputMode="url"
            {...verbatimInput}
            value={state.server}
            onChange={(event) => update({ type: 'write', fields: { server: event.target.value } })}
          />
          <AccountKeys {...props} />
          <Or />
          <p className="hint">
            {t.rich('pairing.hint', {
              link: <code>mivora://pair?…</code>,
              command: <code>mivora pair --device "Phone"</code>,
            })}
          </p>
          <Field
            label={t('pairing.link')}
            placeholder="mivora://pair?server=…&code=…"
            {...verbatimInput}
            value={state.link}
            onChange={(event) => update({ type: 'write', fields: { link: event.target.value } })}
          />
          <Or />
          <Field
            label={t('pairing.code')}
            className="pair-code"
            data-testid="pair-code"
            placeholder={t('pairing.codePlaceholder')}
            {...verbatimInput}
            autoComplete="one-time-code"
            value={state.code}
            onChange={(event) => update({ type: 'write', fields: { code: event.target.value } })}
          />
          <div className={isFooterSticky ? 'pair-foot ready' : 'pair-foot'}>
            {state.joinEnded && (
              <Note failed testId="join-ended">
                {state.joinEnded}
              </Note>
            )}
            {state.error && <Note failed>{state.error}</Note>}
            {state.status && <Note>{state.status}</Note>}
            {visit.mustConfirm ? (
              <GrantKeys of={visit.server} className="pair-way">
                {submitKey}
              </GrantKeys>
            ) : (
              submitKey
            )}
          </div>
        </form>
      </main>
    </>
  );
}
