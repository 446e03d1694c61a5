import { type KeyboardEvent, type ReactNode, useEffect, useEffectEvent, useId, useState } from 'react';
import { useTranslate } from '~/i18n/runtime';
import { classNames } from '~/lib/dom/classNames';
import { preventWhileKeyboardUp } from '~/shell/gestures/keyboard';
import { TipNeverButton } from '~/shell/tips/TipBubble';
import { useTip } from '~/shell/tips/useTip';
import { Button } from '~/shell/ui/Button';
import { ReadingIcon } from './kit/icons';
import { CloseKey } from './kit/PlayerKey';
import './ReadingPopups.css';

/** Whether the reply being read goes on after the user sends something. */
export interface KeepReadingControl {
  on: boolean;
  toggle: () => void;
  busy?: boolean;
  /** Set after a send, with a key that changes with every send. */
  sent?: boolean;
  sentKey?: string;
  label?: string;
  onText?: string;
  offText?: string;
}

interface ReadingSwitchProps {
  on: boolean;
  onToggle: () => void;
  waits?: boolean;
  describedBy?: string;
  testId?: string;
  children: ReactNode;
}

/** A switch that leaves the keyboard up when it is pressed. */
export function ReadingSwitch({ on, onToggle, waits, describedBy, testId, children }: ReadingSwitchProps) {
  return (
    <Button
      role="switch"
      className={classNames('reading-switch', on && 'on')}
      aria-checked={on}
      aria-describedby={describedBy}
      data-testid={testId}
      waits={waits}
      onPointerDownCapture={preventWhileKeyboardUp}
      onClick={() => onToggle()}
    >
      {children}
      <span className="switch-track" aria-hidden />
    </Button>
  );
}

/** The keep-reading switch, with a line that says what will happen. */
export function KeepReadingSwitch({ keep }: { keep: KeepReadingControl }) {
  const t = useTranslate();
  const line = useId();
  return (
    <div className="reading-setting">
      <ReadingSwitch on={keep.on} onToggle={keep.toggle} waits={keep.busy} describedBy={line}>
        <ReadingIcon />
        {keep.label ?? t('thread.keepReading')}
      </ReadingSwitch>
      <p id={line} className="hint" aria-live="polite">
        {keep.on ? (keep.onText ?? t('thread.readingOn')) : (keep.offText ?? t('thread.readingOff'))}
      </p>
    </div>
  );
}

const keepReadingMs = 5_000;
const upNextMs = 8_000;
const tipShowings = 3;

/** Closes a popup after a time, unless it is busy. A new `restartKey` starts the time again. */
function useAutoClose(ms: number, busy: boolean | undefined, restartKey: string, close: () => void): void {
  const closeNow = useEffectEvent(close);
  // biome-ignore lint/correctness/useExhaustiveDependencies: a new key restarts the timer
  useEffect(() => {
    if (busy) return;
    const timer = setTimeout(() => closeNow(), ms);
    return () => clearTimeout(timer);
  }, [ms, busy, restartKey]);
}

const closeOnEscape = (close: () => void) => (event: KeyboardEvent) => {
  if (event.key === 'Escape') close();
};

/** When the keep-reading popup shows: after the first three sends, and after a press on the bar's key. */
export function useKeepReadingPopup(keep: KeepReadingControl | undefined) {
  const [tipShown, hideTip, endTip] = useTip('mivora.chat.keepReadingTip', tipShowings, !!keep?.sent, keep?.sentKey, {
    urgent: true,
  });
  const occasion = keep ? `${keep.sent}:${keep.sentKey}` : '';
  const [opened, setOpened] = useState<string>();
  if (opened !== undefined && opened !== occasion) setOpened(undefined);
  const [interactions, setInteractions] = useState(0);
  const interact = () => setInteractions((count) => count + 1);

  return {
    shown: keep !== undefined && (opened !== undefined || tipShown),
    tipShown,
    endTip,
    interactions,
    interact,
    close() {
      setOpened(undefined);
      hideTip();
    },
    onBarKey() {
      if (!keep?.busy) keep?.toggle();
      endTip();
      setOpened(occasion);
      interact();
    },
  };
}

export function KeepReadingPopup({
  keep,
  popup,
}: {
  keep: KeepReadingControl;
  popup: ReturnType<typeof useKeepReadingPopup>;
}) {
  const t = useTranslate();
  useAutoClose(keepReadingMs, keep.busy, `${keep.on}:${keep.sentKey}:${popup.interactions}`, popup.close);
  return (
    <section
      className={classNames('reading-popup', !keep.sent && 'thin')}
      aria-label={t('thread.keepReading')}
      onPointerDown={popup.interact}
      onFocus={popup.interact}
      onKeyDown={closeOnEscape(popup.close)}
    >
      {keep.sent ? (
        <KeepReadingSwitch keep={keep} />
      ) : (
        <p className="reading-line" aria-live="polite">
          {t(keep.on ? 'thread.readingOn' : 'thread.readingOff')}
        </p>
      )}
      {popup.tipShown && <TipNeverButton onClick={popup.endTip} />}
      <CloseKey className="reading-close" onClick={popup.close} />
    </section>
  );
}

/** The open thread's place in the speech queue. */
export interface UpNextEntry {
  /** Names the thread and its queue entry. */
  key: string;
  /** The title of the other thread that is being read, if any. */
  title: string;
  /** It still waits. */
  on: boolean;
  busy?: boolean;
  playNow: () => void;
}

/** Says that this thread waits for another one, and lets it go first. */
export function UpNextPopup({ entry, onClose }: { entry: UpNextEntry; onClose: () => void }) {
  const t = useTranslate();
  const { on, busy } = entry;
  useAutoClose(upNextMs, busy, `${entry.key}:${on}`, onClose);
  const label = t('thread.upNextKeep');
  const onText = t('thread.upNextOn', { title: entry.title || t('speech.recentUntitled') });
  const toggle = () => on && entry.playNow();
  return (
    <section className="reading-popup" aria-label={label} data-testid="upnext-popup" onKeyDown={closeOnEscape(onClose)}>
      <KeepReadingSwitch keep={{ on, busy, toggle, label, onText, offText: t('thread.upNextOff') }} />
      <CloseKey className="reading-close" onClick={onClose} />
    </section>
  );
}
