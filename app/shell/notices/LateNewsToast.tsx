import { X } from 'lucide-react';
import type { ReactNode } from 'react';
import { useNavigate } from 'react-router';
import { dismissNews, type LateNews } from '~/core/notices/lateNews';
import { useTranslate } from '~/i18n/runtime';
import { classNames } from '~/lib/dom/classNames';
import { useFocusBack } from '~/shell/focus/useFocusInside';
import { keepFocus } from '~/shell/gestures/keyboard';
import { useSwipeAway } from '~/shell/gestures/useSwipeAway';
import { Key } from '~/shell/ui/Key';
import { moveNoticesEdge } from './NoticeFrame';

/** How something went that the user has left. A tap leads to it, a swipe dismisses it. */
export function LateNewsToast({ news, more }: { news: LateNews; more?: ReactNode }) {
  const { id, text, failed, path, state } = news;
  const t = useTranslate();
  const navigate = useNavigate();
  const dismiss = () => dismissNews(id);
  const swipe = useSwipeAway(dismiss, moveNoticesEdge);
  const box = useFocusBack<HTMLDivElement>();
  const open = () => {
    dismiss();
    if (path) void navigate(path, { state });
  };
  return (
    <div
      ref={box}
      className={classNames('notice-toast late-news', failed && 'failed')}
      data-testid="late-news"
      role={failed ? 'alert' : undefined}
      // Whoever is writing goes on writing.
      onPointerDownCapture={keepFocus}
      {...swipe}
    >
      <button type="button" className="notice-open" onClick={open}>
        {text}
      </button>
      {more}
      <Key look="icon" aria-label={t('common.dismiss')} title={t('common.dismiss')} onClick={dismiss}>
        <X size="1em" aria-hidden />
      </Key>
    </div>
  );
}
