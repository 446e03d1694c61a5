import { X } from 'lucide-react';
import { type KeyboardEvent, useId, useState } from 'react';
import type { Contact, TextOption, TextOptions } from '~/core/api/people/contacts';
import type { NewChatChoices } from '~/core/model/newChatChoices';
import { useTranslate } from '~/i18n/runtime';
import { classNames } from '~/lib/dom/classNames';
import { PeopleFoundList, useContactSearch } from '~/people/PeopleFoundList';
import { TextWaysList } from '~/people/TextWaysList';
import { textWayKey, useTextWays } from '~/people/textWays';
import { ContactAvatar } from '~/shell/controls/avatar/ContactAvatar';
import { DictateButton } from '~/shell/controls/mic/DictateButton';
import { Key } from '~/shell/ui/Key';
import { Note } from '~/shell/ui/Note';
import { changeChoices } from './choices';

/** The way that was picked, if it is still there. Without a choice one that has a chat already, else the first. */
const findWay = ({ services, can_start }: TextOptions, picked: string) =>
  picked
    ? services.find((way) => textWayKey(way) === picked)
    : (services.find(({ room }) => room) ?? (can_start ? services[0] : undefined));

/** Texting a person in place of an agent: the search for them, who was chosen, and the way to reach them. */
export function useTexting({ server, person, way: pickedWay }: NewChatChoices) {
  const [query, setQuery] = useState('');
  const isSearching = !person && query.trim() !== '';
  const search = useContactSearch(query, isSearching, { server });
  const { ways, error, isGone, reload: reloadWays } = useTextWays(person, server);
  const way = ways ? findWay(ways, pickedWay) : undefined;

  const choose = (contact: Contact | null) => {
    const chosen = contact ? { id: String(contact.id), name: contact.name, photo: contact.photo } : undefined;
    changeChoices(() => ({ person: chosen, way: '' }));
    setQuery('');
  };
  const pickWay = (picked: TextOption) => changeChoices(() => ({ way: textWayKey(picked) }));
  return { query, setQuery, isSearching, search, person, choose, ways, error, isGone, reloadWays, way, pickWay };
}

export type Texting = ReturnType<typeof useTexting>;

/** The people that the To field has found; once one is chosen, the ways to text them. */
export function TextingArea({
  texting: { person, search, choose, ways, error, isGone, reloadWays, way, pickWay },
}: {
  texting: Texting;
}) {
  const t = useTranslate();
  if (!person) {
    return search.error ? (
      <Note failed>{search.error.message}</Note>
    ) : (
      <PeopleFoundList found={search.found} onPick={choose} />
    );
  }
  return (
    <section className="new-text-ways" data-testid="new-text-ways">
      <h2>{t('people.textOn', { name: person.name })}</h2>
      <TextWaysList
        name={person.name}
        ways={ways}
        error={isGone ? t('newChat.personGone', { name: person.name }) : error}
        onRetry={isGone ? undefined : reloadWays}
        chosen={way ? textWayKey(way) : null}
        onPick={pickWay}
      />
    </section>
  );
}

interface ToRowProps {
  texting: Texting;
  agentName: string;
  autoFocus: boolean;
}

/** Who the new chat is with: the agent, until a person is searched for and chosen. */
export function ToRow({ texting, agentName, autoFocus }: ToRowProps) {
  const t = useTranslate();
  const { person, choose, query, setQuery, isSearching } = texting;
  const field = useId();
  const placeholder = t('newChat.toPlaceholder', { agent: agentName });
  const onKeyDown = (event: KeyboardEvent) => {
    if (event.key === 'Escape') setQuery('');
  };
  return (
    <div className={classNames('thread-strip new-to', isSearching && 'searching')} data-testid="new-to">
      <label htmlFor={field}>{t('newChat.to')}</label>
      {person ? (
        <span className="new-to-person" data-testid="new-to-person">
          <ContactAvatar id={person.id} name={person.name} photo={person.photo} />
          <strong>{person.name}</strong>
          <Key look="icon" aria-label={t('newChat.toAgentInstead')} onClick={() => choose(null)}>
            <X size="1em" aria-hidden />
          </Key>
        </span>
      ) : (
        <>
          <input
            id={field}
            type="search"
            data-testid="new-to-search"
            autoComplete="off"
            // biome-ignore lint/a11y/noAutofocus: the user came here to type a name
            autoFocus={autoFocus}
            placeholder={placeholder}
            value={query}
            onChange={(event) => setQuery(event.target.value)}
            onKeyDown={onKeyDown}
          />
          <DictateButton prompt={placeholder} onHeard={setQuery} />
        </>
      )}
    </div>
  );
}
