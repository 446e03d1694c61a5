import { useState } from 'react';
import type { PairCode } from '~/core/api/devices/pairRequests';
import { useServerNowAt } from '~/core/net/routing/serverClock';
import { readDevices, withChanges } from '~/devices/list/changedDevices';
import type { Devices } from '~/devices/list/useDevices';
import { useTakenParams } from '~/devices/useTakenParams';
import { formatClock } from '~/i18n/formatClock';
import { useTranslate } from '~/i18n/runtime';
import { usePoller } from '~/lib/async/poller';
import type { Id } from '~/lib/data/fields';
import { Qr } from '~/shell/controls/Qr';
import { useFocusBack } from '~/shell/focus/useFocusInside';
import { useBackClose } from '~/shell/overlay/backStack';
import { BusyKey } from '~/shell/ui/BusyKey';
import { Field } from '~/shell/ui/Field';
import { Form } from '~/shell/ui/Form';
import { CopyKey } from '~/shell/ui/feedback/CopyKey';
import { Key } from '~/shell/ui/Key';
import { KeyRow } from '~/shell/ui/KeyRow';
import { Note } from '~/shell/ui/Note';
import { Section } from '~/shell/ui/rows/Section';
import { SwitchRow } from '~/shell/ui/rows/SwitchRow';
import { type ExpiryChoice, expiryAt } from './expiry';
import { PairRequestsPanel } from './PairRequestsPanel';
import { PairTvPanel } from './PairTvPanel';
import { mintPairCodeRetrying } from './pairCodes';
import { LetInForPicker } from './pairFields';
import './pairing.css';

const codePollMs = 4_000;

interface PairState {
  /** The open form. It aborts when the user closes it, and whoever it was about to let in stays out. */
  open?: AbortController;
  name: string;
  /** The new device may pair others. */
  enrol: boolean;
  letInFor: ExpiryChoice;
  /** A TV's code from a link. */
  tv?: string;
  /** Counts the links, as the same one may be opened again after a failure. */
  link?: number;
  /** The code on screen, and the ids of the devices that were listed as it was made. */
  minted?: { code: PairCode; known: Id[] };
}

const noForm: PairState = { name: '', enrol: false, letInFor: 'always' };

/** Pairing a device by code: the form, the code, and the wait until the device appears in the list. */
export function usePairNewDevice(devices: Devices, onPaired: (id: Id) => void) {
  const { list, rows, action, server } = devices;
  const t = useTranslate();
  const [state, setState] = useState<PairState>(noForm);
  useTakenParams(['pairtv'], ({ pairtv: code }) => {
    if (code) setState(({ link = 0 }) => ({ ...noForm, open: new AbortController(), tv: code, link: link + 1 }));
  });
  const { minted, open } = state;
  const change = (fields: Partial<PairState>) => setState((now) => ({ ...now, ...fields }));
  const close = () => {
    open?.abort();
    setState(noForm);
  };

  const openForm = () => {
    change({ open: new AbortController() });
    // Devices may have joined since the page was opened. The code is for none of them.
    list.reload();
  };

  const mint = () => {
    const name = state.name.trim();
    if (!name) return action.setError(t('devices.needName'));
    const mintCode = async () => {
      const expires_at = await expiryAt(server, state.letInFor, open?.signal);
      const device = { device: name, enrol: state.enrol, expires_at };
      const code = await mintPairCodeRetrying(device, { server, signal: open?.signal });
      const known = rows.map(({ id }) => id);
      // A link may have opened another form in the meantime.
      setState((now) => (now.open === open ? { ...now, minted: { code, known } } : now));
    };
    void action.run('mint', mintCode, name);
  };

  const lookForNewcomer = async (signal: AbortSignal) => {
    const answer = await readDevices(server, signal).catch(() => undefined);
    if (signal.aborted || !minted) return;
    // After a failure the list's own load shows what is wrong.
    if (!answer) return list.reload();
    list.setData(answer);
    const newcomer = withChanges(server, answer).devices.find(({ id }) => !minted.known.includes(id));
    if (!newcomer) return;
    close();
    onPaired(newcomer.id);
    action.setNote(t('devices.pairedNew', { name: newcomer.name }));
  };
  // A list that was asked for before a change would undo it on screen.
  usePoller(lookForNewcomer, () => codePollMs, { enabled: minted !== undefined && !action.busy, whileHidden: true });

  return { ...state, change, openForm, close, mint };
}

type PairNewDevice = ReturnType<typeof usePairNewDevice>;

interface PairCodeCardProps {
  code: PairCode;
  /** The server that made the code. */
  server: string;
  renewing: boolean;
  onRenew: () => void;
  onClose: () => void;
}

/** A pair code for a new device to scan, open or type, and how long it still holds. Opened here, it would pair this one. */
function PairCodeCard({ code, server, renewing, onRenew, onClose }: PairCodeCardProps) {
  const t = useTranslate();
  const link = code.links.app;
  const secondsLeft = Math.max(0, Math.round(code.expires - useServerNowAt(1, server)));
  const expired = secondsLeft === 0;
  useBackClose(true, onClose);
  return (
    <Section className="pair-code-card" testId="pair-code-card" data-expired={expired || undefined}>
      <p>{t('devices.scan', { name: code.name })}</p>
      {link && <Qr text={link} label={t('devices.qrLabel')} />}
      <p>
        <span className="hint">{t('devices.orType', { server: code.server?.base || server })}</span>{' '}
        <strong data-testid="minted-code">{code.code}</strong>
      </p>
      {expired ? (
        <Note failed>{t('devices.expired')}</Note>
      ) : (
        <p className="hint" role="timer">
          {t('devices.expiresIn', { time: formatClock(secondsLeft) })}
        </p>
      )}
      <KeyRow>
        <Key onClick={onClose}>{t('common.close')}</Key>
        {link && <CopyKey text={link} label={t('devices.copyLink')} />}
        {expired && (
          <BusyKey look="primary" busy={renewing} onClick={onRenew}>
            {t('devices.newCode')}
          </BusyKey>
        )}
      </KeyRow>
    </Section>
  );
}

interface PairProps {
  devices: Devices;
  pairing: PairNewDevice;
}

function PairForm({ devices: { action, offers }, pairing }: PairProps) {
  const t = useTranslate();
  const form = useFocusBack<HTMLFormElement>();
  return (
    <Form ref={form} busy={action.running === 'mint'} onSubmit={pairing.mint}>
      <Section title={t('devices.pairDevice')}>
        <Field
          label={t('devices.newName')}
          placeholder={t('devices.newNamePlaceholder')}
          value={pairing.name}
          maxLength={80}
          // With a TV's code the next step is below, where the keyboard would cover it.
          autoFocus={!pairing.tv}
          onChange={(event) => pairing.change({ name: event.target.value })}
        />
        <SwitchRow
          label={t('devices.canEnrol')}
          hint={t('devices.canEnrolHint')}
          checked={pairing.enrol}
          onChange={(enrol) => pairing.change({ enrol })}
        />
        {offers.limits && (
          <LetInForPicker value={pairing.letInFor} onChange={(letInFor) => pairing.change({ letInFor })} />
        )}
        <KeyRow>
          <Key onClick={pairing.close}>{t('common.cancel')}</Key>
          <BusyKey type="submit" look="primary" busy={action.running === 'mint'} waits={action.busy}>
            {t('devices.getCode')}
          </BusyKey>
        </KeyRow>
      </Section>
    </Form>
  );
}

/** The ways to let a device in: by a code, through the relay, or by answering its request. */
export function PairNewDeviceSections(props: PairProps & { selecting: boolean; onSelect: () => void }) {
  const { devices, pairing, selecting, onSelect } = props;
  const t = useTranslate();

  if (pairing.minted) {
    return (
      <PairCodeCard
        key={pairing.minted.code.code}
        code={pairing.minted.code}
        server={devices.server}
        renewing={devices.action.busy}
        onRenew={pairing.mint}
        onClose={() => {
          pairing.close();
          // A device may have joined with it just now.
          devices.readOn();
        }}
      />
    );
  }
  if (pairing.open) {
    return (
      <>
        <PairForm devices={devices} pairing={pairing} />
        <PairTvPanel
          key={pairing.link}
          pageServer={devices.server}
          code={pairing.tv}
          closed={pairing.open.signal}
          onClose={pairing.close}
          onAllowed={devices.readOn}
        />
      </>
    );
  }
  if (selecting) return null;
  return (
    <>
      <KeyRow>
        {devices.rows.length > 1 && <Key onClick={onSelect}>{t('devices.select')}</Key>}
        <Key look="primary" onClick={pairing.openForm}>
          {t('devices.pairDevice')}
        </Key>
      </KeyRow>
      <PairRequestsPanel server={devices.server} onAnswered={devices.readOn} />
    </>
  );
}
