import { RefreshCw } from 'lucide-react';
import { useTranslate } from '~/i18n/runtime';
import { Key } from '~/shell/ui/Key';

interface RefreshKeyProps {
  loading: boolean;
  /** What is on screen comes from an earlier visit. */
  stale: boolean;
  testId?: string;
  onClick: () => void;
}

/** Loads a page's data again, and shows when old data is being replaced. */
export function RefreshKey({ loading, stale, testId = 'list-refresh', onClick }: RefreshKeyProps) {
  const busy = loading && stale;
  const label = useTranslate()(busy ? 'home.updating' : 'home.refresh');
  return (
    <Key look="icon" busy={busy} title={label} aria-label={label} data-testid={testId} onClick={() => onClick()}>
      {busy ? <span className="spinner" /> : <RefreshCw size="1em" aria-hidden />}
    </Key>
  );
}
