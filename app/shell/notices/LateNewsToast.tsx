import type { ReactNode } from 'react';
import { useNavigate } from 'react-router';
import { dismissNews, type LateNews } from '~/core/notices/lateNews';
import { classNames } from '~/lib/dom/classNames';
import { StackToast } from './StackToast';

/** How something went that the user has left. A tap leads to it. */
export function LateNewsToast({ news, more }: { news: LateNews; more?: ReactNode }) {
  const { id, text, failed, path, state } = news;
  const navigate = useNavigate();
  const dismiss = () => dismissNews(id);
  const open = () => {
    dismiss();
    if (path) void navigate(path, { state });
  };
  return (
    <StackToast
      className={classNames('late-news', failed && 'failed')}
      data-testid="late-news"
      role={failed ? 'alert' : undefined}
      onDismiss={dismiss}
      more={more}
    >
      <button type="button" className="notice-open" onClick={open}>
        {text}
      </button>
    </StackToast>
  );
}
