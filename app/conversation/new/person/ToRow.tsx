/*
 * Draws the To row of a new chat, which has two states. Without a person it is a search field that
 * can also be dictated into; with one it shows their name and a key to go back to the agent. It
 * keeps no state of its own: the query and the person live in `useTexting`, which the search
 * results share.
 */
import { X } from 'lucide-react';
import { type KeyboardEvent, useId } from 'react';
import { useTranslate } from '~/i18n/runtime';
import { ContactAvatar } from '~/shell/controls/avatar/ContactAvatar';
import { DictateButton } from '~/shell/controls/mic/DictateButton';
import { Key } from '~/shell/ui/Key';
import type { Texting } from './useTexting';

interface ToRowProps {
  texting: Texting;
  /**
   * Appears just in the placeholder, to say who gets the chat if no person is chosen.
   */
  agentName: string;
  autoFocus: boolean;
}

/** Who the new chat is with: the agent, until a person is searched for and chosen. */
export function ToRow({ texting: { person, choose, query, setQuery }, agentName, autoFocus }: ToRowProps) {
  const t = useTranslate();
  // A generated id ties the label to the input without clashing with another field on the page.
  const field = useId();
  const placeholder = t('newChat.toPlaceholder', { agent: agentName });
  // An empty query also ends the search, as `useTexting` searches only for text that isn't blank.
  const onKeyDown = (event: KeyboardEvent) => {
    if (event.key === 'Escape') setQuery('');
  };
  return (
    <div className="thread-strip new-to" data-testid="new-to">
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
