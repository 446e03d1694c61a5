import { Link } from 'react-router';
import { useTranslate } from '~/i18n/runtime';

interface PairingBarProps {
  title: string;
  /** The back link's target; without it there is no back link. */
  back?: string;
  backTitle?: string;
  onBack?: () => void;
}

export function PairingBar({ title, back, backTitle, onBack }: PairingBarProps) {
  const t = useTranslate();
  const label = backTitle ?? t('common.back');
  return (
    <header className="bar">
      {back && (
        <Link className="icon back" to={back} title={label} aria-label={label} onClick={onBack}>
          ←
        </Link>
      )}
      <h1>{title}</h1>
    </header>
  );
}
