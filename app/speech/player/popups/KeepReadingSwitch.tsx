import { type ReactNode, useId } from 'react';
import { useTranslate } from '~/i18n/runtime';
import { classNames } from '~/lib/dom/classNames';
import { preventWhileKeyboardUp } from '~/shell/gestures/keyboard';
import { Button } from '~/shell/ui/Button';
import { ReadingIcon } from '~/speech/player/kit/icons';
import './popups.css';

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
