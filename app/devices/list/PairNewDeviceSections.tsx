/*
 * Draws the pairing part of the devices page in one of several states, driven by the `pairing`
 * state passed in and the page's `selecting` flag. A minted code takes the whole place, otherwise
 * an open pairing shows the form beside the TV panel, and otherwise come the buttons and the
 * pending requests. The form writes each edit back through `pairing.change` and asks for a code
 * with `pairing.mint`, so it keeps no state of its own. Devices let in through the TV panel or a
 * request trigger a delayed reload of the list, whose timer lives in the outer component and so
 * outlasts a switch between these states.
 */
import { type FormEvent, useEffect, useState } from 'react';
import { LetInForPicker } from '~/devices/pairing/LetInForPicker';
import { PairCodeCard } from '~/devices/pairing/PairCodeCard';
import { PairRequestsPanel } from '~/devices/pairing/PairRequestsPanel';
import { PairTvPanel } from '~/devices/pairing/PairTvPanel';
import { useTranslate } from '~/i18n/runtime';
import { BusyKey } from '~/shell/ui/BusyKey';
import { Field } from '~/shell/ui/Field';
import { Key } from '~/shell/ui/Key';
import { KeyRow } from '~/shell/ui/KeyRow';
import { Section } from '~/shell/ui/rows/Section';
import { SwitchRow } from '~/shell/ui/rows/SwitchRow';
import type { Devices } from './model/useDevices';
import type { PairNewDevice } from './usePairNewDevice';

/** How long a device that was let in takes to finish pairing. */
const joinMs = 4_000;

interface PairProps {
  devices: Devices;
  pairing: PairNewDevice;
}

function PairForm({ devices: { action, offers }, pairing }: PairProps) {
  const t = useTranslate();
  // Without `preventDefault` the browser would submit the form itself and load the page anew,
  // losing the pairing state.
  const submit = (event: FormEvent) => {
    event.preventDefault();
    pairing.mint();
  };
  return (
    <form onSubmit={submit}>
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
    </form>
  );
}

/** Returns a function that reloads the list once a device that was just let in has had time to join. */
function useDelayedReload(reload: () => void): () => void {
  // The callback sits inside an object because a React state setter that is handed a bare function
  // calls it as an updater instead of storing it.
  const [wanted, setWanted] = useState<{ reload: () => void }>();
  useEffect(() => {
    // While nothing is wanted, `timer` is undefined, and `clearTimeout` accepts that. The cleanup
    // also runs on unmount, so no reload fires for a page that is gone.
    const timer = wanted && setTimeout(wanted.reload, joinMs);
    return () => clearTimeout(timer);
  }, [wanted]);
  // Each call stores a new object, so the effect runs again and the wait starts over. Calls at 0 s
  // and 3 s give one reload, at 7 s.
  return () => setWanted({ reload });
}

/** The ways to let a device in: by a code, through the relay, or by answering its request. */
export function PairNewDeviceSections(props: PairProps & { selecting: boolean; onSelect: () => void }) {
  const { devices, pairing, selecting, onSelect } = props;
  const t = useTranslate();
  // Must stay above the early returns below, since React needs the same hooks in the same order on
  // each render.
  const reloadSoon = useDelayedReload(devices.list.reload);

  // Checked before `open`, so a minted code is shown whatever `open` says. The code is also the
  // card's key, so a renewed code mounts a fresh card rather than reusing the old one's state.
  if (pairing.minted) {
    return (
      <PairCodeCard
        key={pairing.minted.code.code}
        code={pairing.minted.code}
        renewing={devices.action.busy}
        onRenew={pairing.mint}
        onClose={pairing.close}
      />
    );
  }
  // The TV panel is keyed by its link, so another TV's link starts it afresh.
  if (pairing.open) {
    return (
      <>
        <PairForm devices={devices} pairing={pairing} />
        <PairTvPanel key={pairing.tv?.link} code={pairing.tv?.code} onClose={pairing.close} onAllowed={reloadSoon} />
      </>
    );
  }
  // Comes after the two checks above, so selecting devices hides the buttons and requests but not
  // a code or a form in use.
  if (selecting) return null;
  return (
    <>
      <KeyRow>
        {devices.rows.length > 1 && <Key onClick={onSelect}>{t('devices.select')}</Key>}
        <Key look="primary" onClick={() => pairing.change({ open: true })}>
          {t('devices.pairDevice')}
        </Key>
      </KeyRow>
      <PairRequestsPanel at={devices.at} onAnswered={reloadSoon} />
    </>
  );
}
