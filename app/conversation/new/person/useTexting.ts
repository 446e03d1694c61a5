import { useState } from 'react';
import type { Contact, TextOptions } from '~/core/api/people/contacts';
import { useContactSearch } from '~/people/PeopleFoundList';
import { textWayKey, useTextWays } from '~/people/textWays';

/** A way that has a chat already, else the first that one could be started on. */
const firstWay = ({ services, can_start }: TextOptions) =>
  services.find(({ room }) => room) ?? (can_start ? services[0] : undefined);

/** Texting a person in place of an agent: the search for them, who was chosen, and the way to reach them. */
export function useTexting() {
  const [query, setQuery] = useState('');
  const [person, setPerson] = useState<Contact | null>(null);
  const [pickedWay, pickWay] = useState('');
  const isSearching = !person && query.trim() !== '';
  const search = useContactSearch(query, isSearching);
  const { ways, error: waysError, reload: reloadWays } = useTextWays(person);
  const way = ways ? (ways.services.find((one) => textWayKey(one) === pickedWay) ?? firstWay(ways)) : undefined;

  const choose = (contact: Contact | null) => {
    setPerson(contact);
    setQuery('');
    pickWay('');
  };
  return { query, setQuery, isSearching, search, person, choose, ways, waysError, reloadWays, way, pickWay };
}

export type Texting = ReturnType<typeof useTexting>;
