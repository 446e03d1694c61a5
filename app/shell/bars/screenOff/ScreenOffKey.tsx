import { type PointerEvent, type ReactNode, useRef, useState } from 'react';
import { isNative } from '~/core/native/bridge';
import { turnScreenOff } from '~/core/native/screen';
import { useTranslate } from '~/i18n/runtime';
import { useStore } from '~/lib/store';
import { useLongPress } from '~/shell/gestures/useLongPress';
import { Button } from '~/shell/ui/Button';
import { delayBadge, delayWords, screenOffDelay } from './delay';
import { ScreenOffMenu } from './ScreenOffMenu';
import './screenOff.css';

interface ScreenOffKeyProps {
  className: string;
  testid: string;
  icon: ReactNode;
}

function PhoneScreenOffKey({ className, testid, icon }: ScreenOffKeyProps) {
  const t = useTranslate();
  const key = useRef<HTMLButtonElement>(null);
  const [open, setOpen] = useState(false);
  const hold = useLongPress(() => setOpen(true));
  const delay = useStore(screenOffDelay);
  const badge = delayBadge(delay);

  const turnOff = (after: number) => {
    setOpen(false);
    turnScreenOff(after, true);
  };
  const pick = (next: number) => {
    screenOffDelay.set(next);
    turnOff(next);
  };
  const onPointerDown = (event: PointerEvent) => {
    // Keeps the focus in the text box.
    event.preventDefault();
    hold.onPointerDown?.(event);
  };
  return (
    <>
      <Button
        ref={key}
        className={className}
        data-testid={testid}
        aria-haspopup="menu"
        aria-expanded={open}
        aria-label={t('speech.screenOff')}
        title={`${t('screenOff.tapDoes', { when: t(...delayWords(delay)) })} ${t('speech.screenOffHint')}`}
        {...hold}
        onPointerDown={onPointerDown}
        onClick={() => turnOff(delay)}
      >
        {icon}
        {badge && <span className="screen-off-badge">{badge}</span>}
      </Button>
      {open && <ScreenOffMenu anchor={key} onPick={pick} onClose={() => setOpen(false)} />}
    </>
  );
}

/** Turns the phone's screen black while replies go on; a long press opens its options. Not shown in a browser. */
export const ScreenOffKey = (props: ScreenOffKeyProps) => (isNative() ? <PhoneScreenOffKey {...props} /> : null);
