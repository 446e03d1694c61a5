import { type ReactNode, useState } from 'react';
import { fetchStageDevices, type StageScreen } from '~/core/api/devices/stage';
import { useTranslate } from '~/i18n/runtime';
import { usePoller } from '~/lib/async/poller';
import { toError } from '~/lib/async/toError';
import type { Id } from '~/lib/data/fields';
import { Options } from '~/media/ui/choices';
import { Sheet } from '~/shell/overlay/Sheet';
import { Button } from '~/shell/ui/Button';
import { LoadState } from '~/shell/ui/feedback/LoadState';
import { Key } from '~/shell/ui/Key';
import { KeyRow } from '~/shell/ui/KeyRow';
import { Note } from '~/shell/ui/Note';

const pollMs = 15_000;

interface StageScreens {
  /** This device's id. */
  self?: Id;
  /** Undefined until the first answer. */
  screens?: StageScreen[];
  error?: Error;
}

/** Polls the other devices that are paired with a server while `enabled`. */
export function useStageScreens(enabled: boolean, server: string) {
  const [state, setState] = useState<StageScreens>({});
  const poller = usePoller(
    (signal) =>
      fetchStageDevices({ signal, server }).then(
        (answer) => signal.aborted || setState(answer),
        (failure) => {
          if (!signal.aborted) setState((last) => ({ ...last, error: toError(failure) }));
          throw failure;
        },
      ),
    () => pollMs,
    { enabled },
  );

  /** Shows what the user changed, in place of anything that was polled before. */
  const patch = (id: Id, fields: Partial<StageScreen>) => {
    poller.restart();
    setState((last) => ({
      ...last,
      screens: last.screens?.map((one) => (one.id === id ? { ...one, ...fields } : one)),
    }));
  };
  return { ...state, patch, again: poller.runAgain };
}

interface DeviceSheetProps {
  title: string;
  hint: string;
  /** Shown when there is no other device. */
  empty: string;
  screens: StageScreen[] | undefined;
  error: Error | undefined;
  listTestId: string;
  onClose: () => void;
  children: (screen: StageScreen) => ReactNode;
}

/** A sheet with one option for each of the other devices. */
export function DeviceSheet({ title, hint, empty, screens, error, listTestId, onClose, children }: DeviceSheetProps) {
  const t = useTranslate();
  return (
    <Sheet label={title} onClose={onClose}>
      <LoadState of={{ data: screens, error: undefined, loading: !error }} empty={screens?.length === 0 && empty} />
      {screens && screens.length > 0 && (
        <Options label={title} testId={listTestId}>
          {screens.map((screen) => children(screen))}
        </Options>
      )}
      <p className="hint">{hint}</p>
      {error && <Note failed>{error.message}</Note>}
      <KeyRow>
        <Key onClick={() => onClose()}>{t('thread.done')}</Key>
      </KeyRow>
    </Sheet>
  );
}

interface LiveRowProps {
  text: string;
  stopLabel: string;
  waits: boolean;
  testId: string;
  onStop: () => void;
}

/** Says that another device is involved now, with a key to end that. */
export function LiveRow({ text, stopLabel, waits, testId, onStop }: LiveRowProps) {
  const t = useTranslate();
  return (
    <div className="stage-live" data-testid={testId}>
      <span>{text}</span>
      <Button className="pill" aria-label={stopLabel} waits={waits} onClick={() => onStop()}>
        {t('stage.stop')}
      </Button>
    </div>
  );
}
