import type { MouseEvent, ReactNode } from 'react';
import { Link, useLocation } from 'react-router';
import { useTranslate } from '~/i18n/runtime';
import { useLongPress } from '~/shell/gestures/useLongPress';
import { parentRoute, useGoBack } from './goBack';

interface BackButtonProps {
  title?: string;
  /** Where it leads when nothing came before this page; the parent route if none is given. */
  parent?: string;
  className?: string;
  /** Called when the key is held down; the release then does not go back. */
  onHold?: () => void;
  /** What a press does in place of going back. */
  onTap?: () => void;
  children?: ReactNode;
}

/** A screen's back key. It is a link to the parent route, so it can be copied or opened in a new tab. */
export function BackButton({ title, parent, className = 'icon back', onHold, onTap, children = '←' }: BackButtonProps) {
  const t = useTranslate();
  const goBack = useGoBack(parent);
  const { pathname } = useLocation();
  const hold = useLongPress(onHold);
  const label = title ?? t('common.back');

  const press = (event: MouseEvent) => {
    if (event.metaKey || event.ctrlKey || event.shiftKey) return;
    event.preventDefault();
    (onTap ?? goBack)();
  };
  return (
    <Link
      className={className}
      to={parent ?? parentRoute(pathname) ?? '/'}
      title={label}
      aria-label={label}
      draggable={false}
      data-sure
      onClick={press}
      {...hold}
    >
      {children}
    </Link>
  );
}
