import { useEffect, useRef, useState } from 'react';
import { useTranslate } from '~/i18n/runtime';
import { usePinned } from '~/shell/bars/bars';
import { useTailAnchor } from '~/shell/gestures/useTailAnchor';
import { TipNeverButton } from '~/shell/tips/TipNeverButton';
import { useTipsOn } from '~/shell/tips/tips';
import { Key } from '~/shell/ui/Key';
import { countTip, endTips, type TipKind } from './tipRecord';

const shownMs = 10_000;
const leaveKey = () => document.querySelector('[data-testid="bars-back"]');

/** Whether a tip shows, and how to close it. Each time that full screen begins or is locked is an occasion. */
function useOccasion(kind: TipKind): [boolean, () => void] {
  const on = useTipsOn();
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

/** Explains what has become of the bars, the first few times. */
export function BarsTip() {
  const t = useTranslate();
  const kind = usePinned() ? 'locked' : 'fold';
  const [shown, hide] = useOccasion(kind);
  const tip = useRef<HTMLDivElement>(null);
  useTailAnchor(tip, leaveKey, shown, 'y');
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
