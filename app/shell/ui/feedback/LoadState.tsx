import type { ReactNode } from 'react';
import { useTranslate } from '~/i18n/runtime';
import type { Load } from '~/lib/async/useLoad';
import { Key } from '~/shell/ui/Key';
import './feedback.css';

interface LoadStateProps {
  /** The result of `useLoad`, or the same fields from elsewhere. Without `reload` there is no Retry. */
  of: Pick<Load<unknown>, 'data' | 'error' | 'loading'> & { reload?: () => void };
  /** What to say when the data has nothing to show: `empty={rows.length === 0 && t('…')}`. */
  empty?: ReactNode;
  /** In place of "Loading…". */
  loadingText?: string;
  /** Words the failure, in place of the bare message. */
  errorText?: (message: string) => string;
  errorTestId?: string;
  emptyTestId?: string;
}

/** Loading, failed with Retry, or empty; nothing once there is content. It stands above the content, not around it. */
export function LoadState({ of, empty, loadingText, errorText, errorTestId, emptyTestId }: LoadStateProps) {
  const t = useTranslate();
  const { data, error, loading, reload } = of;
  if (error) {
    return (
      <div className="load-failed">
        <p role="alert" data-testid={errorTestId}>
          {errorText ? errorText(error.message) : error.message}
        </p>
        {reload && <Key onClick={() => reload()}>{t('common.retry')}</Key>}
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
  return (
    <p className="load-state" role="status" data-testid={emptyTestId}>
      {empty}
    </p>
  );
}
