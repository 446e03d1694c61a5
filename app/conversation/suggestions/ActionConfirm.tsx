/*
 * Shows a question made from the action's label, with one key for yes and one for no. It keeps no
 * state and does not close itself: the parent has to remove it once a callback has run.
 */
import { useTranslate } from '~/i18n/runtime';
import { Key } from '~/shell/ui/Key';

interface ActionConfirmProps {
  label: string;
  onYes: () => void;
  onNo: () => void;
}

/** Asks for a yes or no before an action that needs confirmation runs. */
export function ActionConfirm({ label, onYes, onNo }: ActionConfirmProps) {
  const t = useTranslate();
  const question = t('composer.actionAsk', { label });
  return (
    <div className="action-confirm" role="alertdialog" aria-label={question} data-testid="action-confirm">
      <span>{question}</span>
      <Key look="primary" data-testid="action-confirm-yes" onClick={onYes}>
        {t('composer.actionYes')}
      </Key>
      <Key data-testid="action-confirm-no" onClick={onNo}>
        {t('composer.actionNo')}
      </Key>
    </div>
  );
}
