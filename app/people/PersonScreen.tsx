/*
 * Shows a contact's card for one server. `PersonScreen` settles which server the contact belongs
 * to and provides it through `ServerContext`; `Person` reads it back, loads the card and passes
 * the loaded contact down to the sections. `Ways` loads the ways to text separately, once there is
 * a contact, so a failure there leaves the rest of the card standing. Until the card arrives, the
 * name handed over in the navigation state fills the heading.
 */
import { Phone } from 'lucide-react';
import { type ComponentType, useState } from 'react';
import { useLocation } from 'react-router';
import * as v from 'valibot';
import { type Contact, fetchContact } from '~/core/api/people/contacts';
import { statusOf } from '~/core/model/apiError';
import { ServerContext, usePageServer } from '~/core/net/pageServer';
import { linkedServer, serverKeyAt, useHeldServer } from '~/core/net/routing/byServer';
import { serviceServer } from '~/core/net/routing/serviceServers';
import { useTranslate } from '~/i18n/runtime';
import { useLoad } from '~/lib/async/useLoad';
import { usePageContext } from '~/shell/ask/pageInView';
import { ContactAvatar } from '~/shell/controls/avatar/ContactAvatar';
import { SubPage } from '~/shell/nav/SubPage';
import { LoadState } from '~/shell/ui/feedback/LoadState';
import { Note } from '~/shell/ui/Note';
import { RowText } from '~/shell/ui/rows/RowText';
import { Section } from '~/shell/ui/rows/Section';
import { TextWaysList } from './TextWaysList';
import { useOpenTextWay, useTextWays } from './textWays';

/**
 * The history state can be anything, and is null when the address is opened directly. Whatever
 * doesn't have a string `name` becomes an empty name instead of throwing during render.
 */
const arrival = v.fallback(v.object({ name: v.string() }), { name: '' });

function Phones({ phones }: { phones: string[] }) {
  const t = useTranslate();
  // The number is also the React key, so a repeated one must go first. The set compares exact text
  // and keeps the order: '123', '456', '123' gives two rows, but '12 3' and '123' stay apart.
  return (
    <Section title={t('people.phones')}>
      {[...new Set(phones)].map((number) => (
        <div key={number} className="ui-row">
          <a className="ui-row-main" href={`tel:${number}`} aria-label={t('thread.callNumber', { number })}>
            <span className="ui-row-icon">
              <Phone size="1.2em" aria-hidden />
            </span>
            <RowText label={number} />
          </a>
        </div>
      ))}
    </Section>
  );
}

function Ways({ contact }: { contact: Contact }) {
  const t = useTranslate();
  const server = usePageServer();
  const { ways, error, reload } = useTextWays(contact, server);
  const { open, starting } = useOpenTextWay(contact, { server });
  const { name } = contact;
  // A failure to open a chat takes the place of a loading error. The ways are still there in that
  // case, so the list stays usable and offers no retry key.
  return (
    <Section title={t('people.textOn', { name })}>
      <TextWaysList
        name={name}
        ways={ways}
        error={starting.error?.message ?? error}
        busy={starting.busy}
        onPick={open}
        onRetry={reload}
      />
      {starting.busy && <Note>{t('people.textStarting')}</Note>}
    </Section>
  );
}

/** What belongs to features that build on this one. */
interface PersonParts {
  /** Shows the contact's picture larger, over the page. */
  Picture: ComponentType<{ id: string; name: string; onClose: () => void }>;
  /** Sets when the chats with them are read aloud. */
  SpeechRow: ComponentType<{ contact: Contact }>;
}

function Person({ id, Picture, SpeechRow }: { id: string } & PersonParts) {
  const t = useTranslate();
  const [enlarged, setEnlarged] = useState(false);
  const passedName = v.parse(arrival, useLocation().state).name;
  const server = usePageServer();
  // The server is part of the key because the result depends on it as much as on the id.
  const card = useLoad([id, serverKeyAt(server)], (signal) => fetchContact(id, { server, signal }));
  const contact = card.data?.contact;
  // `||` rather than `??`, so that an empty name on the card also gives way to the passed one.
  // With neither, the heading is left out.
  const name = contact?.name || passedName;
  usePageContext({ label: t('nav.contacts'), summary: name, server });
  // A 404 gets a text of its own, saying that the contact is missing; other errors leave the
  // wording to `LoadState`.
  return (
    <SubPage title={t('people.title')} className="person-page" testId="person-page">
      {name && (
        <div className="person-head">
          <ContactAvatar id={id} name={name} photo={contact?.photo} size="card" onOpen={() => setEnlarged(true)} />
          <h2>{name}</h2>
        </div>
      )}
      <LoadState
        of={card}
        empty={!contact && t('people.none')}
        errorText={statusOf(card.error) === 404 ? () => t('people.missing') : undefined}
      />
      {contact && <Ways contact={contact} />}
      {contact && contact.phones.length > 0 && <Phones phones={contact.phones} />}
      {contact && <SpeechRow contact={contact} />}
      {enlarged && <Picture id={id} name={name} onClose={() => setEnlarged(false)} />}
    </SubPage>
  );
}

interface PersonScreenProps extends PersonParts {
  id: string;
  /** The server whose contact it is, as the link names it; empty for the one that provides the contacts. Key the page by both. */
  server: string;
}

/** A contact's card: picture, name, the ways to text them, phone numbers, and when their chats are read aloud. */
export function PersonScreen({ id, server, ...parts }: PersonScreenProps) {
  const from = useHeldServer(linkedServer(server) || serviceServer('/contacts'));
  // The provider has to be above `Person`, which asks for the page's server in its own body; that
  // is why these are two components.
  return (
    <ServerContext value={from}>
      <Person id={id} {...parts} />
    </ServerContext>
  );
}
