/*
 * Renders an icon link to the search page, passing the kind and words in the query string.
 */
import { Search } from 'lucide-react';
import { Link } from 'react-router';
import { useTranslate } from '~/i18n/runtime';

const SearchIcon = () => <Search width="1.15em" height="1.15em" aria-hidden="true" focusable="false" />;

interface SearchLinkProps {
  /** Searches the chats with people. */
  rooms?: boolean;
  /** The words to search for. */
  q?: string;
  label?: string;
  onClick?: () => void;
}

/** Leads to the search page. */
export function SearchLink({ rooms, q = '', label, onClick }: SearchLinkProps) {
  const t = useTranslate();
  // The icon is hidden from screen readers, so this name is what they announce.
  const name = label ?? t('nav.searchThreads');
  const query = new URLSearchParams();
  if (rooms) query.set('kind', 'rooms');
  // Blank words add no parameter; with rooms set, " tea " gives kind=rooms&q=tea.
  if (q.trim()) query.set('q', q.trim());
  return (
    <Link
      className="icon-key tab-search"
      to={{ pathname: '/find', search: query.toString() }}
      title={name}
      aria-label={name}
      onClick={onClick}
    >
      <SearchIcon />
    </Link>
  );
}
