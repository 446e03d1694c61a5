import type { ReactNode } from 'react';
import { isNotInDemo } from '~/core/model/apiError';
import { useTranslate } from '~/i18n/runtime';
import type { Load } from '~/lib/async/useLoad';
import { Key } from '~/shell/ui/Key';
import { NotInDemo } from './NotInDemo';
import './feedback.css';

interface LoadStateProps {
  /**
   * The result of `useLoad`, or the same fields from elsewhere. Without `reload` there is no Retry. Left out for rows
   * that are at hand.
   */
  of?: Pick<Load<unknown>, 'data' | 'error' | 'loading'> & { reload?: () => void };
  /** What to say when the data has nothing to show: `empty={rows.length === 0 && t('…')}`. */
  empty?: ReactNode;
  /** The words in the list's search box. If there are any, they are why it is empty, and it says so instead. */
  typed?: string;
  /** A filter is on, which is the next likely reason. By its name, it is told with the words, too. */
  filtered?: boolean | string;
  /** In place of "Loading…". */
  loadingText?: string;
  /** Words the failure, in place of the bare message. What the demo lacks is none. */
  errorText?: (message: string) => string;
  errorTestId?: string;
  emptyTestId?: string;
}

const atHand: NonNullable<LoadStateProps['of']> = { data: true, error: undefined, loading: false };

/** Loading, failed with Retry, or empty; nothing once there is content. It stands above the content, not around it. */
export function LoadState({ of = atHand, empty, typed = '', filtered, ...texts }: LoadStateProps) {
  const t = useTranslate();
  const { data, error, loading, reload } = of;
  const { loadingText, errorText, errorTestId, emptyTestId } = texts;
  const q = typed.trim();
  if (isNotInDemo(error)) return <NotInDemo />;
  if (error) {
    return (
      <div className="load-failed">
        <p role="alert" data-testid={errorTestId}>
          {errorText ? errorText(error.message) : error.message}
        </p>
        {reload && (
          <Key busy={loading} onClick={() => reload()}>
            {t('common.retry')}
          </Key>
        )}
      </div>
    );
  }
  if (data === undefined) {
    return (
      loading && (
        <p className="load-state" role="status">
          <span className="spinner" aria-hidden /> {loadingText ?? t('common.loading')}
        </p>
      )
    );
  }
  if (!empty) return null;
  const own = filtered ? t('media.watchDiscoverNone') : empty;
  const filter = typeof filtered === 'string' && filtered;
  return (
    <p className="load-state" role="status" data-testid={emptyTestId}>
      {q && (filter ? t('search.nothingFoundUnder', { q, filter }) : t('search.nothingFound', { q }))}
      {!q && own}
    </p>
  );
}
