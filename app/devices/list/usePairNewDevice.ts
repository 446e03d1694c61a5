import { useState } from 'react';
import { fetchDevices } from '~/core/api/devices/devices';
import type { PairCode } from '~/core/api/devices/pairRequests';
import { type ExpiryChoice, expiryFor } from '~/devices/pairing/expiry';
import { mintPairCodeRetrying } from '~/devices/pairing/pairCodes';
import { useTakenParams } from '~/devices/useTakenParams';
import { useTranslate } from '~/i18n/runtime';
import { usePoller } from '~/lib/async/poller';
import type { Devices } from './model/useDevices';

const codePollMs = 4_000;

interface PairState {
  open: boolean;
  name: string;
  /** The new device may pair others. */
  enrol: boolean;
  letInFor: ExpiryChoice;
  /** A TV's code from a link; each link is a new object. */
  tv?: { code: string; link: number };
  /** The code on screen, and the ids of the devices that were paired before it was made. */
  minted?: { code: PairCode; known: string[] };
}

const closed: PairState = { open: false, name: '', enrol: false, letInFor: 'always' };

/** Pairing a device by code: the form, the code, and the wait until the device appears in the list. */
export function usePairNewDevice(devices: Devices, onPaired: (id: string) => void) {
  const { list, rows, action, at, offers } = devices;
  const t = useTranslate();
  const [state, setState] = useState<PairState>(closed);
  useTakenParams(['pairtv'], ({ pairtv: code }) => {
    if (code) setState({ ...closed, open: true, tv: { code, link: Date.now() } });
  });
  const { minted } = state;
  const change = (fields: Partial<PairState>) => setState((now) => ({ ...now, ...fields }));
  const close = () => setState(closed);

  const mint = () => {
    const name = state.name.trim();
    if (!name) return action.setError(t('devices.needName'));
    void action.run('mint', async () => {
      const expires_at = offers.limits ? expiryFor(state.letInFor) : undefined;
      const code = await mintPairCodeRetrying({ device: name, enrol: state.enrol, expires_at }, { at });
      const known = rows.map(({ id }) => id);
      // The form may have been cancelled in the meantime.
      setState((now) => (now.open ? { ...now, minted: { code, known } } : now));
    });
  };

  const lookForNewcomer = async (signal: AbortSignal) => {
    const answer = await fetchDevices({ at, signal }).catch(() => undefined);
    if (signal.aborted) return;
    // After a failure the list's own load shows what is wrong.
    if (!answer) return list.reload();
    list.setData(answer);
    const newcomer = minted && answer.devices.find(({ id }) => !minted.known.includes(id));
    if (!newcomer) return;
    close();
    onPaired(newcomer.id);
    action.setNote(t('devices.pairedNew', { name: newcomer.name }));
  };
  // A list that was asked for before a change would undo it on screen.
  usePoller(lookForNewcomer, () => codePollMs, { enabled: minted !== undefined && !action.busy, whileHidden: true });

  return { ...state, change, close, mint };
}

export type PairNewDevice = ReturnType<typeof usePairNewDevice>;
