/*
 * Renders the key that blacks out the phone's screen, with a badge for the stored delay. A tap
 * uses that delay at once, while a long press opens a menu whose choice is stored and then used in
 * the same way. The native check sits in a small outer component, so in a browser none of the
 * hooks here run.
 */
import { type PointerEvent, useRef, useState } from 'react';
import { isNative } from '~/core/device/bridge';
import { turnScreenOff } from '~/core/native/screen';
import { useTranslate } from '~/i18n/runtime';
import { useStore } from '~/lib/store';
import { useLongPress } from '~/shell/gestures/useLongPress';
import { Button } from '~/shell/ui/Button';
import { delayBadge, delayWords, screenOffDelay } from './delay';
import { ScreenOffMenu } from './ScreenOffMenu';
import './screenOff.css';

/** A phone, crossed out. */
const ScreenOffIcon = () => (
  <svg
    viewBox="0 0 24 24"
    width="1.25em"
    height="1.25em"
    fill="none"
    stroke="currentColor"
    strokeWidth="2"
    strokeLinecap="round"
    strokeLinejoin="round"
    aria-hidden="true"
  >
    <rect x="7" y="2.5" width="10" height="19" rx="2" />
    <path d="M3.5 20 20.5 4" />
  </svg>
);

function PhoneScreenOffKey({ testid }: { testid: string }) {
  const t = useTranslate();
  // The menu takes this element as its anchor.
  const key = useRef<HTMLButtonElement>(null);
  const [open, setOpen] = useState(false);
  const hold = useLongPress(() => setOpen(true));
  const delay = useStore(screenOffDelay);
  // Empty for a delay of 0, which leaves the badge out; 30,000 gives "30s".
  const badge = delayBadge(delay);

  // Closes the menu first, so a tap on the key and a choice in the menu end in the same state.
  const turnOff = (after: number) => {
    setOpen(false);
    turnScreenOff(after, true);
  };
  // Passes the new value on directly, because `delay` in this render still holds the old one.
  const pick = (next: number) => {
    screenOffDelay.set(next);
    turnOff(next);
  };
  const onPointerDown = (event: PointerEvent) => {
    // Keeps the focus in the text box.
    event.preventDefault();
    // This handler comes after the spread of `hold` and so replaces its onPointerDown. Without
    // this call, the long press would miss the start of the press.
    hold.onPointerDown?.(event);
  };
  return (
    <>
      <Button
        ref={key}
        className="bars-back bars-screen-off"
        data-testid={testid}
        aria-haspopup="menu"
        aria-expanded={open}
        aria-label={t('speech.screenOff')}
        title={`${t('screenOff.tapDoes', { when: t(...delayWords(delay)) })} ${t('speech.screenOffHint')}`}
        {...hold}
        onPointerDown={onPointerDown}
        onClick={() => turnOff(delay)}
      >
        <ScreenOffIcon />
        {badge && <span className="screen-off-badge">{badge}</span>}
      </Button>
      {open && <ScreenOffMenu anchor={key} onPick={pick} onClose={() => setOpen(false)} />}
    </>
  );
}

/** Turns the phone's screen black while replies go on; a long press opens its options. Not shown in a browser. */
export const ScreenOffKey = ({ testid }: { testid: string }) =>
  isNative() ? <PhoneScreenOffKey testid={testid} /> : null;
