import { useTranslate } from '~/i18n/runtime';
import './tips.css';

/** The key inside a tip that dismisses it for good. */
export function TipNeverButton({ onClick }: { onClick: () => void }) {
  const t = useTranslate();
  return (
    <button type="button" className="tip-never" data-testid="tip-never" onClick={onClick}>
      {t('common.tipNever')}
    </button>
  );
}
