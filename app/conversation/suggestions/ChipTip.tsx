/*
 * Renders a short tip with two ways out, closing it for now or for good, and leaves both to the
 * parent's callbacks. It does not count its showings, so the parent decides when it appears. The
 * tip's element is shared with the tail hook, which uses `aim` to find the target.
 */
import { Fragment, useRef } from 'react';
import { useTranslate } from '~/i18n/runtime';
import { ActionArrow } from '~/shell/controls/ActionArrow';
import type { Anchors } from '~/shell/gestures/tail';
import { useTailAnchor } from '~/shell/gestures/tail';
import { TipNeverButton } from '~/shell/tips/TipNeverButton';
import { Key } from '~/shell/ui/Key';

interface ChipTipProps {
  testId: string;
  words: string;
  role?: 'note' | 'status';
  closeLabel?: string;
  /** Finds what the tip's tail points at. */
  aim: (tip: HTMLElement) => Anchors;
  onClose: () => void;
  onNever: () => void;
}

/** A tip with a tail, shown the first few times. */
export function ChipTip({ testId, words, role = 'note', closeLabel, aim, onClose, onNever }: ChipTipProps) {
  const t = useTranslate();
  const tip = useRef<HTMLDivElement>(null);
  useTailAnchor(tip, aim);
  // The words are split at "⚙" and an arrow is drawn before every part but the first: "Hold ⚙ to
  // run" gives "Hold ", an arrow and " to run".
  return (
    <div ref={tip} className="follow-tip chip-tip" role={role} data-testid={testId}>
      <span>
        {words.split('⚙').map((part, at) => (
          <Fragment key={part}>
            {at > 0 && <ActionArrow />}
            {part}
          </Fragment>
        ))}
      </span>
      <TipNeverButton onClick={onNever} />
      <Key look="icon" className="skey" aria-label={closeLabel ?? t('common.close')} onClick={onClose}>
        ×
      </Key>
    </div>
  );
}
