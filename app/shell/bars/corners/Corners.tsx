/*
 * Renders the floating keys in the window's corners, one set while the bars are shown and another
 * while they are hidden. The keys act through the operations of the bars' store, and the hooks
 * that read this store then update labels and lock badges. Menu and tags keys appear only if the
 * page has such keys, and they pass the press on to the page.
 */
import { Lock, Maximize, Minimize, Tag } from 'lucide-react';
import { useRef } from 'react';
import { useTranslate } from '~/i18n/runtime';
import { useStore } from '~/lib/store';
import {
  enterFullScreen,
  setLockedOut,
  setPinned,
  showBars,
  unpinKeepHidden,
  useLockedOut,
  usePinned,
} from '~/shell/bars/bars';
import { ScreenOffKey } from '~/shell/bars/screenOff/ScreenOffKey';
import { useLongPress } from '~/shell/gestures/useLongPress';
import { Button, type ButtonProps } from '~/shell/ui/Button';
import { BarsTip } from './BarsTip';
import { Corner } from './Corner';
import { pageKeys, pageMenuKey } from './measureCorners';

interface CornerKeyProps extends ButtonProps {
  /** Used as its class and test id. */
  name: string;
  label: string;
  /** A longer tooltip, where the label is not enough. */
  title?: string;
  /** Shows the lock badge; a long press toggles the lock. */
  locked?: boolean;
  onHold?: () => void;
}

/** A round floating key for entering or using full screen. */
function CornerKey({ name, label, title = label, locked = false, onHold, children, ...rest }: CornerKeyProps) {
  const hold = useLongPress(onHold);
  // A key named `bars-back` doesn't get the class twice; a locked one gets `bars-back locked`.
  const names = ['bars-back', name !== 'bars-back' && name, locked && 'locked'].filter(Boolean).join(' ');
  // `rest` comes after `hold`, so a handler passed by the caller replaces one of the same name
  // from the long press.
  return (
    <Button className={names} data-testid={name} aria-label={label} title={title} {...hold} {...rest}>
      {children}
      {locked && (
        <span className="lock-badge">
          <Lock size="0.75em" strokeWidth={2.6} aria-hidden="true" />
        </span>
      )}
    </Button>
  );
}

const openTags = () => window.dispatchEvent(new Event('mivora:open-tags'));

/** The key that enters full screen, on pages that offer it. */
export function ShownCorner() {
  const t = useTranslate();
  // A tap enters full screen even when it is locked out, as `enterFullScreen` lifts that lock
  // first. Holding the key only toggles the lock, and the bars stay.
  const lockedOut = useLockedOut();
  return (
    <Corner className="bars-corner-top bars-shown">
      <CornerKey
        name="bars-enter"
        label={t('fullScreen.enter')}
        title={t(lockedOut ? 'fullScreen.holdToUnlockOut' : 'fullScreen.holdToLockOut')}
        locked={lockedOut}
        onClick={enterFullScreen}
        onHold={() => setLockedOut(!lockedOut)}
      >
        <Maximize size="1.25em" aria-hidden="true" />
      </CornerKey>
      <ScreenOffKey testid="thread-screen-off" />
    </Corner>
  );
}

/** The keys shown in full screen: the exit key, and those of the hidden header. */
export function HiddenCorners() {
  const t = useTranslate();
  // Decides what the leave key does. A tap brings the bars back either way, and also unlocks if
  // needed. Holding it keeps them hidden: `setPinned(true)` swaps `hiddenByScroll` for the lock,
  // and `unpinKeepHidden` swaps it back.
  const pinned = usePinned();
  // Reaches the button through the key's remaining props, and gives the tip something to point at.
  const leaveKey = useRef<HTMLButtonElement>(null);
  // Tells only whether the keys exist; the menu key itself is looked up at the moment of the
  // click.
  const { menu, tags } = useStore(pageKeys);
  return (
    <>
      <Corner className="bars-corner-top">
        {menu && (
          <CornerKey
            name="bars-menu"
            label={t('thread.menu')}
            aria-haspopup="menu"
            onClick={() => pageMenuKey()?.click()}
          >
            ⋮
          </CornerKey>
        )}
        <CornerKey
          ref={leaveKey}
          name="bars-back"
          label={t(pinned ? 'fullScreen.leave' : 'fullScreen.showBars')}
          title={t(pinned ? 'fullScreen.holdToUnlock' : 'fullScreen.holdToLock')}
          locked={pinned}
          onClick={showBars}
          onHold={() => (pinned ? unpinKeepHidden() : setPinned(true))}
        >
          <Minimize size="1.25em" aria-hidden="true" />
        </CornerKey>
        <ScreenOffKey testid="fullscreen-screen-off" />
      </Corner>
      {tags && (
        <Corner className="bars-corner-bottom">
          <CornerKey name="bars-tags" label={t('thread.tagsTitle')} onClick={openTags}>
            <Tag size="1.2em" aria-hidden="true" />
          </CornerKey>
        </Corner>
      )}
      <BarsTip anchor={leaveKey} />
    </>
  );
}
