/*
 * Keeps an address book and ties it to the chats in the server's thread list. A chat belongs to a
 * person through the `contact` in its row and to a network through the row's `network`; finding a
 * chat and setting a person's level depend on these links. Contacts live in the subject's state,
 * but links and speech levels are copied into the rows, so a change to a person has to reach the
 * rows too.
 */
import { isRecord } from '~/lib/data/records';
import { searchFold } from '~/lib/text';
import { sampleThread } from '../../fixtures';
import { HttpError, type Json } from '../../http/answers';
import { get, post } from '../../http/route';
import { samplePicture } from '../../media';
import type { SampleThread } from '../../SampleThread';
import type { StandIn } from '../../StandIn';
import { addPeopleSamples } from '../../samples/threads/people';
import { defineSubject } from '../../subject';

export interface SampleContact {
  id: string;
  name: string;
  phones: string[];
  /** The networks on which the person's first number can be texted. */
  networks: { id: string; name: string }[];
  hasPhoto?: boolean;
  /** When the chats with them are read aloud; the default when absent. */
  level?: string | null;
}

export interface ContactsState {
  contacts: SampleContact[];
  /** Why no new chat can be started; empty when one can. */
  cannotStart: string;
  /** A contact added from a chat joins it only at the phone's next sync. */
  linksLater: boolean;
}

/**
 * Takes any value, since ids also come from request bodies. The comparison is strict, and callers
 * can rely on getting a contact because a miss throws.
 */
function contactOf({ contacts }: ContactsState, id: unknown): SampleContact {
  const contact = contacts.find((one) => one.id === id);
  if (!contact) throw new HttpError(404, 'No such contact.');
  return contact;
}

const card = ({ id, name, phones, hasPhoto, level = null }: SampleContact) => ({
  id,
  name,
  phones,
  photo: hasPhoto ? { etag: '1' } : null,
  level,
});

/**
 * The fields of a row may hold anything. What is not a record gives undefined, which equals no
 * contact's id.
 */
const idOf = (field: unknown) => (isRecord(field) ? field.id : undefined);

/** Sets when the chats with a person are read aloud. Those with a level of their own keep it. */
function setLevel(server: StandIn, contact: SampleContact, chosen: unknown): Json {
  // "default" is stored as null, which makes the chats fall back to the room's "quiet" below.
  const level = chosen === 'default' ? null : String(chosen);
  contact.level = level;
  const fallback = level ? { from: 'person', level } : { from: 'room', level: 'quiet' };
  for (const { row } of server.listedThreads) {
    if (idOf(row.contact) !== contact.id) continue;
    row.speech_fallback = fallback;
    // The new fallback is recorded for a chat with its own level too, but the level in force
    // changes only where there is none.
    if (!row.speech_own) row.speech = fallback.level;
  }
  return { level };
}

/**
 * Both must match, as one person can have a chat on each network.
 */
const roomWith = (server: StandIn, contact: SampleContact, network: string): SampleThread | undefined =>
  server.listedThreads.find(({ row }) => idOf(row.contact) === contact.id && idOf(row.network) === network);

function startChat(state: ContactsState, server: StandIn, contact: SampleContact, service: unknown): Json {
  const network = contact.networks.find(({ id }) => id === service);
  // A general reason not to start wins over the missing network in the message, and it applies
  // even if the chat already exists.
  if (!network || state.cannotStart) throw new HttpError(409, state.cannotStart || 'They are not on that network.');
  const { id, name, phones } = contact;
  // The session follows from the person and the network, so the same pair leads to the same one:
  // "ada" on "sms" gives "ada-sms".
  const row = { session: `${id}-${network.id}`, harness: 'matrix', project: '', cwd: '', network };
  const room =
    roomWith(server, contact, network.id) ??
    sampleThread(name, [], { ...row, contact: { id, name }, phone: phones[0] });
  server.add(room);
  return { session: room.row.session, title: name };
}

function linkRoom(state: ContactsState, { row }: SampleThread, body: Json): Json {
  // Without `new` in the body this is false, and the contact is looked up by id instead. A new one
  // is numbered by the size of the book, so after two contacts comes "contact-3", and it takes its
  // number and network from the chat.
  const added = isRecord(body.new) && {
    id: `contact-${state.contacts.length + 1}`,
    name: String(body.new.name),
    phones: typeof row.phone === 'string' ? [row.phone] : [],
    networks: isRecord(row.network) ? [{ id: String(row.network.id), name: String(row.network.name) }] : [],
  };
  if (added) state.contacts.push(added);
  // An unknown id throws here, before the row is touched.
  const { id, name } = added || contactOf(state, body.id);
  row.link = false;
  // The new contact is already in the book at this point, but the chat does not carry it yet, so
  // the answer is empty. An existing contact is linked at once in either case.
  if (added && state.linksLater) return {};
  row.contact = { id, name };
  return { contact: row.contact };
}

/** The address book, the ways to text a person, and linking a chat to a contact. */
export const contacts = defineSubject({
  features: { contacts: true },
  state: (): ContactsState => ({ contacts: [], cannotStart: '', linksLater: false }),
  routes: (state, server) => [
    get('/contacts', ({ query }) => {
      // Dropping the spaces lets "12 34" find "1234" and the other way round. An empty query is
      // part of every text, so it lists all contacts.
      const compact = (text: string) => searchFold(text).replaceAll(' ', '');
      const wanted = compact(query.get('q') ?? '');
      const found = state.contacts.filter(({ name, phones }) =>
        [name, ...phones].some((text) => compact(text).includes(wanted)),
      );
      return { contacts: found.map(card), sources: [] };
    }),
    get('/contacts/:id', ({ params }) => ({ contact: card(contactOf(state, params.id)) })),
    post('/contacts/:id/level', ({ params, body }) => setLevel(server, contactOf(state, params.id), body.level)),
    get('/contacts/:id/photo', ({ params, query }) => {
      const contact = contactOf(state, params.id);
      if (!contact.hasPhoto) throw new HttpError(404, 'No photo.');
      const side = query.get('size') === 'large' ? 640 : 160;
      return samplePicture(contact.id, side, side);
    }),
    get('/contacts/:id/text', ({ params }) => {
      const contact = contactOf(state, params.id);
      // A contact without numbers gets an empty address instead of an error.
      const [address = ''] = contact.phones;
      const services = contact.networks.map(({ id, name }) => ({
        service: id,
        name,
        address,
        detail: address,
        room: roomWith(server, contact, id)?.row.session,
      }));
      return { services, can_start: !state.cannotStart, why: state.cannotStart };
    }),
    post('/contacts/:id/text', ({ params, body }) =>
      startChat(state, server, contactOf(state, params.id), body.service),
    ),
    post('/rooms/:session/contact', ({ params, body }) => linkRoom(state, server.thread(params.session), body)),
  ],
  samples: addPeopleSamples,
});
