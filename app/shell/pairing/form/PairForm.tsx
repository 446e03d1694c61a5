/*
 * Lays out the pairing page: a bar, then one form with every method in it. The fields are
 * controlled by `deps.state`, and each edit goes out as a `write` step through `deps.update`, so
 * the form holds no copy of them. The computer's name is the exception, with its own state and
 * storage call. The visit decides the introduction, the way back and which key stands out, while
 * the work of pairing is left to the callbacks in the props.
 */
import { useState } from 'react';
import type { AccountServer } from '~/core/api/account/account';
import { isNative } from '~/core/device/bridge';
import { canScanQr } from '~/core/native/files/capture';
import type { SignInAccount } from '~/core/pairing/pair/signIn';
import { computerName, setComputerName } from '~/core/pairing/thisDevice';
import { currentPairingInfo, pairingLabel } from '~/core/servers/pairings';
import { hostOf } from '~/core/servers/serverBase';
import { useTranslate } from '~/i18n/runtime';
import { Mark, Wordmark } from '~/shell/brand';
import { PairingBar } from '~/shell/pairing/PairingBar';
import type { PairingDeps } from '~/shell/pairing/pairingState';
import type { Visit } from '~/shell/pairing/visit';
import { Field, verbatimInput } from '~/shell/ui/Field';
import { Form } from '~/shell/ui/Form';
import { GrantKeys } from '~/shell/ui/GrantKeys';
import { Key } from '~/shell/ui/Key';
import { Note } from '~/shell/ui/Note';
import { FormFoot } from './FormFoot';
import { AccountKeys, OtherMethods } from './OtherMethods';
import type { ServerOffer } from './serverOffers';

function AddingLead({ enrol }: { enrol: string }) {
  const t = useTranslate();
  const pairing = currentPairingInfo();
  // Without a current pairing there is no name for the `current` that each of these texts takes.
  if (!pairing) return null;
  const current = pairingLabel(pairing);
  // Counts only if `enrol` is empty, as the text for a named server doesn't mention how to add
  // one.
  const manner = canScanQr() ? 'pairing.addLeadScan' : 'pairing.addLead';
  return (
    <p data-testid="adding-server">
      {enrol ? t('pairing.enrolLead', { server: hostOf(enrol), current }) : t(manner, { current })}
    </p>
  );
}

/** The form's introduction, which depends on why the page was opened. */
function FormLead({ visit: { adding, firstRun, demo, enrol }, confirm }: { visit: Visit; confirm: string }) {
  const t = useTranslate();
  // The parts are independent, except that `demo` only chooses between the two first-run texts. An
  // empty `confirm` means that there is nothing to confirm.
  return (
    <>
      {!adding && (
        <div className="brand-hero">
          <Mark size={72} />
          <p className="wordmark">
            <Wordmark />
          </p>
          <p>{t('about.tagline')}</p>
        </div>
      )}
      {firstRun && <p className="pair-lead">{t(demo ? 'pairing.leaveDemo' : 'pairing.firstRun')}</p>}
      {confirm && (
        <p className="pair-confirm" role="status">
          {t('pairing.linkConfirm', { server: confirm })}
        </p>
      )}
      {adding && <AddingLead enrol={enrol} />}
    </>
  );
}

/** What the user calls this computer. A phone has its own name. */
function ComputerName() {
  const t = useTranslate();
  // The function itself is passed, so React calls it once for the first render and not at each
  // keystroke.
  const [name, setName] = useState(computerName);
  // This must stay below the hooks, which have to run in the same order at each render.
  if (isNative()) return null;
  // Each keystroke is handed to `setComputerName` at once, so the name doesn't wait for the form
  // to be submitted.
  const change = (next: string) => {
    setName(next);
    setComputerName(next);
  };
  return (
    <Field
      data-testid="this-computer"
      label={t('pairing.thisComputer')}
      hint={t('pairing.thisComputerHint')}
      value={name}
      onChange={(event) => change(event.target.value)}
    />
  );
}

const Or = () => <p className="pair-or">{useTranslate()('pairing.or')}</p>;

/**
 * `PairForm` spreads the whole object into `OtherMethods` and `AccountKeys`, so a new prop reaches
 * both of them.
 */
export interface PairFormProps {
  visit: Visit;
  deps: PairingDeps;
  /**
   * An empty list hides the block of the account's servers.
   */
  servers: AccountServer[];
  /** What the server in the form offers. */
  offer: ServerOffer;
  /**
   * Gets no values: the handler has to take the fields from `deps.state`.
   */
  onSubmit: () => void;
  onScan: () => void;
  onAskPhone: () => void;
  /** Signs in to a server with an account. */
  onSignIn: (server: string, shown?: SignInAccount) => void;
}

/**
 * The order of the checks matters, as several flags can be set: with both `demo` and `firstRun`,
 * the way back is `/`, not `/welcome`.
 */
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
  // The server address doesn't count, because an address alone can't be submitted as a link or
  // code can.
  const hasSomething = Boolean(state.link || state.code);
  // The footer sticks as soon as it has a message or something to submit.
  const isFooterSticky = hasSomething || Boolean(state.joinEnded || state.error || state.status);
  // Decides which key stands out. On a first run without `signInTo` and with both fields empty,
  // the phone key is primary and this one plain. One letter in the code field makes `hasSomething`
  // true and swaps the two looks.
  const hasEasierWay = (visit.firstRun || visit.enrol !== '') && !hasSomething;
  // Built once because the footer puts it in one of two places: inside `GrantKeys` if the visit
  // must be confirmed, otherwise bare.
  const submitKey = (
    <Key type="submit" look={hasEasierWay ? 'plain' : 'primary'} busy={state.busy}>
      {t(state.busy ? 'pairing.pairing' : 'pairing.pair')}
    </Key>
  );
  // If the visit must be confirmed but no link is held in `opened`, the confirmation text is left
  // out. In the code field, `autoComplete` follows the spread of `verbatimInput` so that
  // `one-time-code` wins over a value from there.
  return (
    <>
      <PairingBar
        title={t(visit.adding ? 'settings.addServer' : 'settings.pairThisDevice')}
        back={backOf(visit)}
        backTitle={visit.demo ? t('pairing.backToDemo') : undefined}
      />
      <main>
        <Form className="settings pairing" busy={state.busy} onSubmit={onSubmit} noValidate>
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
          <FormFoot sticks={isFooterSticky}>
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
          </FormFoot>
        </Form>
      </main>
    </>
  );
}
