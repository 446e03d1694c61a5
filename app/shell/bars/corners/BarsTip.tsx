import { type RefObject, useRef } from 'react';
import { useTranslate } from '~/i18n/runtime';
import { usePinned } from '~/shell/bars/bars';
import { useTailAnchor } from '~/shell/gestures/useTailAnchor';
import { TipNeverButton } from '~/shell/tips/TipNeverButton';
import { useCountedTip } from '~/shell/tips/useTip';
import { Key } from '~/shell/ui/Key';
import { countTip, endTips, isTipDue } from './tipRecord';

const shownMs = 10_000;

/** Explains full screen, the first few times. */
export function BarsTip({ anchor }: { anchor: RefObject<HTMLElement | null> }) {
  const t = useTranslate();
  const kind = usePinned() ? 'locked' : 'fold';
  const [shown, hide] = useCountedTip({
    when: true,
    occasion: kind,
    shownMs,
    hasShowingsLeft: () => isTipDue(kind, Date.now()),
    count: () => countTip(kind, Date.now()),
  });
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
