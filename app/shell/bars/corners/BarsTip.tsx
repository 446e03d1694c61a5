import { type RefObject, useEffect, useRef, useState } from 'react';
import { useTranslate } from '~/i18n/runtime';
import { useIsQuestionUp, usePinned } from '~/shell/bars/bars';
import { useTailAnchor } from '~/shell/gestures/useTailAnchor';
import { TipNeverButton } from '~/shell/tips/TipNeverButton';
import { useTipsOn } from '~/shell/tips/tips';
import { useHideOtherTips } from '~/shell/tips/useTip';
import { Key } from '~/shell/ui/Key';
import { countTip, endTips, type TipKind } from './tipRecord';

const shownMs = 10_000;

/** Returns whether the tip shows, and a function that closes it. Entering or locking full screen can show it. */
function useTipShown(kind: TipKind): [boolean, () => void] {
  // The tip would cover an open question, so it waits, uncounted, until that is answered.
  const questionUp = useIsQuestionUp();
  const on = useTipsOn() && !questionUp;
  const [shown, setShown] = useState(false);
  useEffect(() => {
    if (!on) return;
    let timer = setTimeout(() => {
      setShown(countTip(kind, Date.now()));
      timer = setTimeout(() => setShown(false), shownMs);
    });
    return () => {
      clearTimeout(timer);
      setShown(false);
    };
  }, [kind, on]);
  return [on && shown, () => setShown(false)];
}

/** Explains full screen, the first few times. */
export function BarsTip({ anchor }: { anchor: RefObject<HTMLElement | null> }) {
  const t = useTranslate();
  const kind = usePinned() ? 'locked' : 'fold';
  const [shown, hide] = useTipShown(kind);
  useHideOtherTips(shown);
  const tip = useRef<HTMLDivElement>(null);
  useTailAnchor(tip, () => anchor.current, shown, 'y');
  if (!shown) return null;
  const never = () => {
    hide();
    endTips();
  };
  return (
    <div ref={tip} className="bars-tip" role="note" data-testid="bars-tip">
      <p>
        {t(kind === 'locked' ? 'fullScreen.tipLocked' : 'fullScreen.tipFold')} <TipNeverButton onClick={never} />
      </p>
      <Key look="icon" className="skey" aria-label={t('common.close')} onClick={hide}>
        ×
      </Key>
    </div>
  );
}
