import { useAnswerContext } from '~/conversation/AnswerContext';
import { useTranslate } from '~/i18n/runtime';
import { useStore } from '~/lib/store';
import { useTip } from '~/shell/tips/useTip';
import { Key } from '~/shell/ui/Key';
import type { ChipSends } from './ChipSends';
import { ChipTip } from './ChipTip';
import './suggestions.css';

const itsKeys = (tip: HTMLElement) => [...(tip.nextElementSibling?.querySelectorAll('button') ?? [])];

/** Offers to take back, or to edit, the suggestion that was just sent. */
export function SentChip({ sends }: { sends: ChipSends }) {
  const t = useTranslate();
  const { undo, fill } = useAnswerContext();
  const sent = useStore(sends.sent);
  const [tip, hide, never] = useTip('mivora.chipSendTip', 3, sent !== null, sent);
  if (!sent) return null;

  const takeBack = () => {
    sends.end(sent);
    void undo?.(sent.text);
  };
  const edit = () => {
    takeBack();
    fill?.(sent.text);
  };
  return (
    <>
      {tip && (
        <ChipTip
          testId="chip-send-tip"
          words={t('composer.chipSendTip')}
          aim={itsKeys}
          onClose={hide}
          onNever={never}
        />
      )}
      <div className="chip-undo" role="status" data-testid="chip-undo">
        <span>{t('composer.chipSent', { text: sent.text })}</span>
        <Key look="quiet" data-testid="chip-edit-key" onClick={edit}>
          {'✎\uFE0E'} {t('composer.chipEdit')}
        </Key>
        <Key look="quiet" data-testid="chip-undo-key" onClick={takeBack}>
          {'↶\uFE0E'} {t('composer.chipUndo')}
        </Key>
      </div>
    </>
  );
}
