import { type ReactNode, useEffect } from 'react';
import { useNavigate } from 'react-router';
import { dismissNews, type LateNews } from '~/core/notices/newsList';
import { classNames } from '~/lib/dom/classNames';
import { afterVisible } from '~/lib/dom/visibility';
import { StackToast } from './StackToast';

const shownMs = 30_000;

/** How something went that the user has left. A tap leads to it. A failure stays until they have dealt with it. */
export function LateNewsToast({ news, more }: { news: LateNews; more?: ReactNode }) {
  const { id, text, failed, path, state } = news;
  const navigate = useNavigate();
  const dismiss = () => dismissNews(id);
  useEffect(() => (failed ? undefined : afterVisible(shownMs, () => dismissNews(id))), [id, failed]);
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
