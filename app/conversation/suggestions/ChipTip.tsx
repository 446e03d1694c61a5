import { Fragment, useRef } from 'react';
import { useTranslate } from '~/i18n/runtime';
import { ActionArrow } from '~/shell/brand/ActionArrow';
import type { Anchors } from '~/shell/gestures/tail';
import { useTailAnchor } from '~/shell/gestures/useTailAnchor';
import { TipNeverButton } from '~/shell/tips/TipNeverButton';
import { Key } from '~/shell/ui/Key';

interface ChipTipProps {
  testId: string;
  words: string;
  /** What the tip speaks of. */
  aim: (tip: HTMLElement) => Anchors;
  onClose: () => void;
  onNever: () => void;
}

/** Explains the chips, the first few times. */
export function ChipTip({ testId, words, aim, onClose, onNever }: ChipTipProps) {
  const t = useTranslate();
  const tip = useRef<HTMLDivElement>(null);
  useTailAnchor(tip, aim);
  return (
    <div ref={tip} className="follow-tip chip-tip" role="note" data-testid={testId}>
      <span>
        {words.split('⚙').map((part, at) => (
          <Fragment key={part}>
            {at > 0 && <ActionArrow />}
            {part}
          </Fragment>
        ))}
      </span>
      <TipNeverButton onClick={onNever} />
      <Key look="icon" className="skey" aria-label={t('common.close')} onClick={onClose}>
        ×
      </Key>
    </div>
  );
}
