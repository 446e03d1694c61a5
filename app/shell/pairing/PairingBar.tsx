import type { MouseEvent } from 'react';
import { Link, useNavigate } from 'react-router';
import { useTranslate } from '~/i18n/runtime';
import { historyIndex } from '~/shell/nav/back/goBack';

interface PairingBarProps {
  title: string;
  /** Where the back link leads when nothing came before this page; without it there is no back link. */
  back?: string;
  backTitle?: string;
  onBack?: () => void;
}

export function PairingBar({ title, back, backTitle, onBack }: PairingBarProps) {
  const t = useTranslate();
  const navigate = useNavigate();
  const label = backTitle ?? t('common.back');
  const goBack = (event: MouseEvent, parent: string) => {
    onBack?.();
    if (event.metaKey || event.ctrlKey || event.shiftKey) return;
    event.preventDefault();
    if (historyIndex() > 0) void navigate(-1);
    else void navigate(parent, { replace: true });
  };
  return (
    <header className="bar">
      {back && (
        <Link className="icon back" to={back} title={label} aria-label={label} onClick={(event) => goBack(event, back)}>
          ←
        </Link>
      )}
      <h1>{title}</h1>
    </header>
  );
}
