import { useLayoutEffect, useRef } from 'react';
import { useTranslate } from '~/i18n/runtime';
import { keepRoom } from './useTip';
import './tips.css';

/** The key inside a tip that dismisses it for good. Every tip has one, so it also watches over the tip's room. */
export function TipNeverButton({ onClick }: { onClick: () => void }) {
  const t = useTranslate();
  const key = useRef<HTMLButtonElement>(null);
  useLayoutEffect(() => (key.current ? keepRoom(key.current) : undefined), []);
  return (
    <button ref={key} type="button" className="tip-never" data-testid="tip-never" onClick={onClick}>
      {t('common.tipNever')}
    </button>
  );
}
