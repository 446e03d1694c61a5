/*
 * Shows the pairing in use and the other servers this device is paired with, and lets the user
 * test, switch, add or leave them. ThisDevice splits the list into the current pairing and the
 * others, and gives both kinds of row the same PairingKeys, which ask before anything is removed.
 * Each row has its own action for progress and errors. Outcomes of leaving go to the page's status
 * instead, because the row that started the work may be gone by the time it ends.
 */
import { Plus } from 'lucide-react';
import { type ReactNode, useState } from 'react';
import { Link, useNavigate } from 'react-router';
import { useAdvancedMode } from '~/core/device/switches';
import { errorText } from '~/core/model/apiError';
import { isSameServer } from '~/core/net/routing/byServer';
import { hasUnsent, signOutOf } from '~/core/pairing/forgetServer';
import { usePairings } from '~/core/servers/pairingHooks';
import { listPairings, type PairingEntry, pairingLabel, switchPairing } from '~/core/servers/pairings';
import { formatDate } from '~/i18n/runtime';
import { useLateFailure } from '~/lib/async/lateFailure';
import { toError } from '~/lib/async/toError';
import { type Action, useAction } from '~/lib/async/useAction';
import { dotted } from '~/lib/text';
import { Keys, Stack } from '~/settings/page/Stack';
import { useSettings } from '~/settings/page/settingsData';
import { useTexts } from '~/settings/page/texts';
import { credentialKey } from '~/shell/profile/pairingWith';
import { BusyKey } from '~/shell/ui/BusyKey';
import { ActionNote } from '~/shell/ui/feedback/ActionNote';
import { Confirm } from '~/shell/ui/feedback/Confirm';
import { GrantKeys } from '~/shell/ui/GrantKeys';
import { Key } from '~/shell/ui/Key';
import { LinkRow } from '~/shell/ui/rows/LinkRow';
import { Section } from '~/shell/ui/rows/Section';
import { ServerOrderList } from './orderLists';

export const thisDeviceTexts = [
  'settings.thisDevice',
  'settings.pairedAsWith',
  'settings.pairedAs',
  'settings.signedInAsUser',
  'settings.signedInAs',
  'settings.sinceAfter',
  'settings.since',
  'settings.unpairAsk',
  'profile.signOutLoses',
  'settings.switchedServer',
  'settings.unpaired',
  'settings.unpair',
  'settings.test',
  'settings.pairAgain',
  'settings.removeServer',
  'settings.makeCurrent',
  'settings.removedServerRevoked',
  'settings.removedServer',
  'settings.notPaired',
  'settings.pairThisDevice',
  'settings.otherServers',
  'settings.otherServersHint',
  'settings.addServer',
] as const;

const formatPairedDate = (at: number) => formatDate(at, { day: 'numeric', month: 'short', year: 'numeric' });

function PairedAs({ pairing }: { pairing: PairingEntry }) {
  const t = useTexts(thisDeviceTexts);
  // A pairing without a name of its own is shown by its device id, so the sentence never has an
  // empty place.
  const names = { device: <b>{pairing.name || pairing.device_id}</b>, server: <b>{pairingLabel(pairing)}</b> };
  // The server is left out of the sentence only for a current pairing whose server has no name.
  // Any other pairing always names it, as the rows could not be told apart otherwise.
  return (
    <p>{t.rich(pairing.server.name || !pairing.current ? 'settings.pairedAsWith' : 'settings.pairedAs', names)}</p>
  );
}

/**
 * With a username, that is the bold part and the account is plain text; without one the account is
 * bold. A pairing without an account gets no line.
 */
function SignedInAs({ pairing: { account, username } }: { pairing: PairingEntry }) {
  const t = useTexts(thisDeviceTexts);
  if (!account) return null;
  return (
    <p className="signed-in-as">
      {username
        ? t.rich('settings.signedInAsUser', { user: <b>{username}</b>, account })
        : t.rich('settings.signedInAs', { account: <b>{account}</b> })}
    </p>
  );
}

function PairingDetails({ pairing: { server, device_id, pairedAt } }: { pairing: PairingEntry }) {
  const t = useTexts(thisDeviceTexts);
  const advanced = useAdvancedMode();
  // Stays falsy when the pairing has no date. Outside advanced mode the date is the only part of
  // the line, so such a pairing then gets no paragraph at all.
  const since =
    pairedAt && t(advanced ? 'settings.sinceAfter' : 'settings.since', { date: formatPairedDate(pairedAt) });
  const text = dotted(advanced && server.base, advanced && device_id, since);
  return text && <p className="hint">{text}</p>;
}

/**
 * The action belongs to the row that renders PairingKeys, which also shows its note, so progress
 * and errors survive the change between the keys and the question.
 */
interface LeaveProps {
  pairing: PairingEntry;
  action: Action;
  label: string;
  leave: () => Promise<void>;
  /** The other keys. */
  children: ReactNode;
}

/** The keys of a pairing. The last one removes it once the user has confirmed that. */
function PairingKeys({ pairing, action, label, leave, children }: LeaveProps) {
  const t = useTexts(thisDeviceTexts);
  const { key } = pairing;
  // Doubles as the state of the dialogue: empty shows the keys, any text shows the confirmation in
  // their place.
  const [question, setQuestion] = useState('');
  // The question is cleared first, so the keys are back and can show the run as busy while the
  // pairing is being left.
  const remove = () => {
    setQuestion('');
    return action.run('remove', leave, pairingLabel(pairing));
  };
  const ask = () =>
    action.run('ask', async () => {
      // Looked up at each press, because what is unsent can change while the page is open. If the
      // lookup fails, no question is set, so nothing can be confirmed or removed.
      const loses = await hasUnsent(key);
      const unpair = t('settings.unpairAsk', { server: pairingLabel(pairing) });
      // The warning about losses is added only when something is unsent; otherwise the false is
      // filtered out and the question is the first sentence alone.
      setQuestion([unpair, loses && t('profile.signOutLoses')].filter(Boolean).join(' '));
    });
  // Guarded, because the next server's keys take the place of those that go.
  if (question) {
    // The prefix gives the confirmation a different identity from the ordinary remove key, which
    // is guarded under the bare pairing key.
    return (
      <GrantKeys of={`ask ${key}`}>
        <Confirm danger question={question} confirmLabel={label} onConfirm={remove} onCancel={() => setQuestion('')} />
      </GrantKeys>
    );
  }
  return (
    <Keys>
      {children}
      <GrantKeys of={key}>
        <BusyKey look="danger" busy={action.busy} onClick={ask}>
          {label}
        </BusyKey>
      </GrantKeys>
    </Keys>
  );
}

function CurrentPairing({ pairing }: { pairing: PairingEntry }) {
  const t = useTexts(thisDeviceTexts);
  const { setStatus, startTest, test } = useSettings();
  const action = useAction();
  const unpair = async () => {
    // Taken before signing out, because the messages below still have to name a pairing that is
    // gone by then.
    const [server, id] = [pairingLabel(pairing), pairing.device_id];
    await signOutOf({ key: pairing.key });
    // Read afresh from the store, since the values of this render date from before the sign-out.
    // It finds the pairing that has become current, if there is one.
    const next = listPairings().find(({ current }) => current);
    // The status belongs to the page and not to this component, which is mounted anew when another
    // pairing takes its place and would lose a note of its own.
    if (!next) return setStatus(t('settings.unpaired', { id }));
    // When A is left and B takes over, the status first says that the device has switched to B and
    // then that A was removed.
    const now = t('settings.switchedServer', { server: pairingLabel(next) });
    setStatus(`${now} ${t('settings.removedServer', { server, id })}`);
  };
  return (
    <Stack>
      <div className="pairing-lines">
        <PairedAs pairing={pairing} />
        <SignedInAs pairing={pairing} />
        <PairingDetails pairing={pairing} />
      </div>
      <PairingKeys pairing={pairing} action={action} label={t('settings.unpair')} leave={unpair}>
        <Key busy={test.loading} onClick={startTest}>
          {t('settings.test')}
        </Key>
        <Link className="key" to="/pairing">
          {t('settings.pairAgain')}
        </Link>
      </PairingKeys>
      <ActionNote of={action} />
    </Stack>
  );
}

/**
 * The removal is handed in by ThisDevice, because this row is unmounted as soon as the removal
 * begins and cannot report how it ended.
 */
function OtherPairing({ pairing, remove }: { pairing: PairingEntry; remove: () => Promise<void> }) {
  const t = useTexts(thisDeviceTexts);
  const navigate = useNavigate();
  const action = useAction();

  const makeCurrent = async () => {
    // Leaves the settings only if the switch succeeded. Replacing the history entry keeps the Back
    // key from returning to this page as it was for the previous server.
    if (await switchPairing(pairing.key)) await navigate('/', { replace: true });
  };

  return (
    <Stack>
      <div className="pairing-lines">
        <PairedAs pairing={pairing} />
        <PairingDetails pairing={pairing} />
      </div>
      <PairingKeys pairing={pairing} action={action} label={t('settings.removeServer')} leave={remove}>
        <Key onClick={() => action.run('switch', makeCurrent, pairingLabel(pairing))}>{t('settings.makeCurrent')}</Key>
      </PairingKeys>
      <ActionNote of={action} />
    </Stack>
  );
}

/** The servers that this device is paired with. */
export function ThisDevice() {
  const t = useTexts(thisDeviceTexts);
  const { server, onServer, setStatus } = useSettings();
  const begin = useLateFailure();
  // The keys of pairings whose removal is under way. They are hidden from the list although the
  // store may still hold them.
  const [leaving, setLeaving] = useState<string[]>([]);
  const pairings = usePairings();
  const pairing = pairings.find(({ current }) => current);
  const others = pairings.filter(({ current, key }) => !current && !leaving.includes(key));

  const remove = async (other: PairingEntry) => {
    const { key, device_id: id } = other;
    // Begun before the first await, while the label still belongs to an existing pairing. The
    // report can then announce a failure that comes much later.
    const report = begin(pairingLabel(other));
    // The row goes at once, although the server may take seconds to revoke the credential.
    setLeaving((keys) => [...keys, key]);
    try {
      // Unlike the sign-out of the current pairing, this one asks for the credential to be
      // revoked, and the result tells whether that happened.
      const revoked = await signOutOf({ key, revokes: true });
      // If the settings page is showing the very server that was removed, its choice is cleared,
      // so that the page does not go on asking a server without a pairing. Removing any other
      // server leaves the choice alone.
      if (other.inUse && server && isSameServer(server, other.server.base)) onServer(null);
      const outcome = revoked ? 'settings.removedServerRevoked' : 'settings.removedServer';
      const text = t(outcome, { server: pairingLabel(other), id });
      setStatus(text);
      // A missing revocation does not throw, so it is reported here by hand, with the same text as
      // the status.
      if (!revoked) report.failed(new Error(text));
    } catch (error) {
      setStatus(errorText(error));
      report.failed(toError(error));
    }
    // Runs after success and failure alike, so a pairing that could not be removed appears again.
    // The updater works on the latest list: with A and B both leaving, the end of A keeps B
    // hidden.
    setLeaving((keys) => keys.filter((one) => one !== key));
  };

  // Without a current pairing the page is only an invitation to pair; the other servers and their
  // order are not rendered.
  if (!pairing) {
    return (
      <Section title={t('settings.thisDevice')}>
        <Stack>
          <p>{t('settings.notPaired')}</p>
          <Keys>
            <Link className="key primary" to="/pairing">
              {t('settings.pairThisDevice')}
            </Link>
          </Keys>
        </Stack>
      </Section>
    );
  }
  // The current pairing is keyed by its credential, so a change of credential starts it with fresh
  // state and an open question cannot carry over to another server.
  return (
    <>
      <Section title={t('settings.thisDevice')}>
        <CurrentPairing key={credentialKey(pairing)} pairing={pairing} />
      </Section>
      {others.length > 0 && (
        <Section title={t('settings.otherServers')} hint={t('settings.otherServersHint')}>
          {others.map((other) => (
            <OtherPairing key={other.key} pairing={other} remove={() => remove(other)} />
          ))}
        </Section>
      )}
      <ServerOrderList />
      <Section>
        <LinkRow to="/pairing?add=1" icon={<Plus aria-hidden />} label={t('settings.addServer')} />
      </Section>
    </>
  );
}
