/*
 * Renders one paragraph for each missing server, one for the number of hidden rows and one for
 * older chats, each under its own condition. It keeps no state: the keys only call back to the
 * owner, which has to pass new props. A server that is still awaited gets no retry key.
 */
import { useTranslate } from '~/i18n/runtime';
import { whyMissing } from '~/shell/controls/servers/whyMissing';
import { Key } from '~/shell/ui/Key';
import type { LeftOut } from './leftOut';
import './leftOut.css';

interface LeftOutNoteProps extends LeftOut {
  /** The words in the list's search box. */
  query: string;
  onShowAll: () => void;
  onOlder: () => void;
  /** Asks the missing servers again. */
  onRetry: () => void;
}

/** Says what a list has left out, with the keys that bring it. */
export function LeftOutNote({ hidden, older, servers, query, onShowAll, onOlder, onRetry }: LeftOutNoteProps) {
  const t = useTranslate();
  // Spaces alone count as no search, so a query of "  " still gives the 'threads.olderThan30' key
  // and no remark about recent chats.
  const isSearch = query.trim() !== '';
  return (
    <div className="left-out">
      {servers.map((server) => (
        <p key={server.base}>
          {whyMissing(t, server)}{' '}
          {!server.isAwaited && (
            <Key look="link" onClick={onRetry}>
              {t('common.retry')}
            </Key>
          )}
        </p>
      ))}
      {hidden > 0 && (
        <p>
          {t('threads.selectedHidden', { count: hidden })}{' '}
          <Key look="link" onClick={onShowAll}>
            {t('messages.showEverything')}
          </Key>
        </p>
      )}
      {older && (
        <p>
          {isSearch && t('threads.onlyRecentSearched')}{' '}
          <Key look="link" onClick={onOlder}>
            {t(isSearch ? 'threads.searchOlder' : 'threads.olderThan30')}
          </Key>
        </p>
      )}
    </div>
  );
}
