import { History } from 'lucide-react';
import { useTranslate } from '~/i18n/runtime';
import { Key } from '~/shell/ui/Key';
import type { ShownHits } from './shownHits';

interface TranslatedNoteProps {
  /** The query that the server made of the user's words. */
  query: string;
  onEdit: () => void;
  onUndo: () => void;
  onCompose: () => void;
}

/** Says how the server read the user's words, and offers ways to correct that. */
export function TranslatedNote({ query, onEdit, onUndo, onCompose }: TranslatedNoteProps) {
  const t = useTranslate();
  return (
    <div className="search-translated" data-testid="search-translated">
      <p>
        {t('search.readAs')} <code>{query}</code>
      </p>
      <Key look="link" data-testid="search-translated-edit" onClick={onEdit}>
        {t('search.readAsEdit')}
      </Key>
      <Key look="link" data-testid="search-translated-undo" onClick={onUndo}>
        {t('search.readAsUndo')}
      </Key>
      <Key look="link" data-testid="search-translated-compose" onClick={onCompose}>
        {t('search.compose')}
      </Key>
    </div>
  );
}

interface RecentSearchesProps {
  queries: string[];
  onPick: (query: string) => void;
  onClear: () => void;
}

/** What shows while the search box is empty: the last searches, or a hint when there are none. */
export function RecentSearches({ queries, onPick, onClear }: RecentSearchesProps) {
  const t = useTranslate();
  if (!queries.length) return <p className="search-note">{t('search.hint')}</p>;
  return (
    <section className="hit-section recent-searches" aria-label={t('search.recent')}>
      <h2>{t('search.recent')}</h2>
      <Key look="link" onClick={onClear}>
        {t('search.clear')}
      </Key>
      <ul>
        {queries.map((query) => (
          <li key={query}>
            <button type="button" className="hit" onClick={() => onPick(query)}>
              <History size="1em" aria-hidden /> {query}
            </button>
          </li>
        ))}
      </ul>
    </section>
  );
}

interface FilterNoteProps {
  hits: ShownHits;
  /** The query that was searched. */
  q: string;
  /** What the search is narrowed to, a chosen server included; empty when it is not. */
  filter: string;
  onSearchEverything: () => void;
}

/** Says that nothing was found, or that the filter hides hits. */
export function FilterNote({ hits: { isEmpty, hidden }, q, filter, onSearchEverything }: FilterNoteProps) {
  const t = useTranslate();
  if (!isEmpty && !hidden) return null;
  const nothing = t(filter ? 'search.nothingFoundUnder' : 'search.nothingFound', { q, filter });
  return (
    <p className="search-note" role="status">
      {isEmpty ? nothing : t('search.hiddenHits', { count: hidden, filter })}{' '}
      {filter && (
        <Key look="link" onClick={onSearchEverything}>
          {t('search.everything')}
        </Key>
      )}
    </p>
  );
}
