import { type Contact, fetchContacts } from '~/core/api/people/contacts';
import { isSameServer, serverKeyAt } from '~/core/net/routing/byServer';
import { shownServer, useServiceKey } from '~/core/net/routing/serviceServers';
import { useTranslate } from '~/i18n/runtime';
import { useLoad } from '~/lib/async/useLoad';
import { ContactAvatar } from '~/shell/controls/avatar/ContactAvatar';
import { LoadState } from '~/shell/ui/feedback/LoadState';
import { List, ListRow } from '~/shell/ui/rows/ListRow';
import './people.css';

interface ContactSearch {
  debounceMs?: number;
  /** The one that provides the contacts when absent. */
  server?: string;
}

/** Searches a server's contacts while `enabled`: at once for an empty query, else after a pause in typing. */
export function useContactSearch(query: string, enabled: boolean, { debounceMs = 150, server }: ContactSearch = {}) {
  const words = query.trim();
  const serviceKey = useServiceKey();
  const search = async (signal: AbortSignal) => {
    const { contacts } = await fetchContacts(words, { signal, server });
    return { contacts, words, server: server ?? shownServer('/contacts') };
  };
  const { data, error, reload } = useLoad(enabled ? [words, server ? serverKeyAt(server) : serviceKey] : null, search, {
    debounceMs: words ? debounceMs : 0,
    keepPrevious: true,
  });
  // Those of another server don't stand in for the ones that are on their way.
  const found = data && (!server || isSameServer(data.server, server)) ? data.contacts : null;
  /** `words` are those that were searched for, and `server` is the one whose contacts they are. */
  return { found, words: data?.words, server: data?.server, error, reload };
}

interface PeopleFoundListProps {
  /** Null while the first answer is on its way. */
  found: Contact[] | null;
  onPick: (contact: Contact) => void;
  waits?: boolean;
  /** In place of "No one matches." */
  emptyText?: string;
  rowTestId?: string;
}

/** The contacts that a search has found, to pick one. */
export function PeopleFoundList({ found, onPick, waits, emptyText, rowTestId }: PeopleFoundListProps) {
  const t = useTranslate();
  if (!found?.length) {
    const load = { data: found ?? undefined, error: undefined, loading: true };
    return <LoadState of={load} empty={emptyText ?? t('people.none')} />;
  }
  return (
    <List className="people-found" testId="people-found">
      {found.map((contact) => (
        <ListRow
          key={contact.id}
          testId={rowTestId}
          icon={<ContactAvatar id={String(contact.id)} name={contact.name} photo={contact.photo} />}
          label={contact.name || contact.phones[0]}
          hint={contact.name && contact.phones[0]}
          waits={waits}
          onClick={() => onPick(contact)}
        />
      ))}
    </List>
  );
}
