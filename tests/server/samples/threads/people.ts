/*
 * Adds contacts and chats to a sample server that already exists. The address book is copied into
 * the contacts state, then chat turns plain lines into threads that are handed to the server.
 * Contacts and chats are tied together only by ids and phone numbers written in both places, so a
 * change to one has to be repeated in the other.
 */
import { nowSeconds } from '~/lib/time';
import { sampleThread } from '../../fixtures';
import { message, type SampleThread } from '../../SampleThread';
import type { StandIn } from '../../StandIn';
import type { ContactsState, SampleContact } from '../../subjects/people/contacts';
import { days, hours, minutes } from './script';

const signal = { id: 'signal', name: 'Signal' };
const sms = { id: 'sms', name: 'SMS' };

/**
 * An empty phone leaves both the numbers and the networks empty. The extra fields are spread last
 * and replace those defaults, which is how Mats gets two numbers despite the empty argument.
 */
const person = (id: string, name: string, phone: string, more: Partial<SampleContact> = {}): SampleContact => ({
  id,
  name,
  phones: phone ? [phone] : [],
  networks: phone ? [signal, sms] : [],
  ...more,
});

const addressBook = [
  person('ann-lindqvist', 'Ann Lindqvist', '+46 70 174 06 12'),
  person('dr-okafor', 'Dr Okafor (dentist)', '+44 1632 960 417', { networks: [sms] }),
  person('ingrid', 'Ingrid Solheim', '+44 7700 900 231', { hasPhoto: true }),
  person('mats-berg', 'Mats Berg', '', {
    phones: ['+44 7700 900 118', '+44 1632 960 054'],
    networks: [signal, sms],
    hasPhoto: true,
  }),
  person('priya-nair', 'Priya Nair', '+44 7700 900 562', { hasPhoto: true, level: 'auto' }),
  person('rene-muller', 'René Müller', '+49 171 39200 41'),
  person('tove', 'Tove at the boatyard', ''),
];

/** Lines that start with "> " are the user's. */
function chat(session: string, title: string, age: number, lines: string[], row: object): SampleThread {
  // The age belongs to the last line, and earlier lines step back four minutes each. With five
  // lines and an age of 25 minutes, the first was sent 41 minutes ago. Only lines from the other
  // side carry a sender.
  const end = nowSeconds() - age;
  const messages = lines.map((line, index) => {
    const mine = line.startsWith('> ');
    return message(mine ? 'user' : 'assistant', line.replace(/^> /, ''), {
      id: `${session}-${index + 1}`,
      at: end - (lines.length - 1 - index) * 4 * minutes,
      ...(!mine && { sender: { id: session, name: title } }),
    });
  });
  const recap = { text: lines.at(-1)?.replace(/^> /, ''), at: end };
  return sampleThread(title, messages, { session, harness: 'matrix', project: '', cwd: '', recap, ...row });
}

/** An address book, a person with chats on two networks, and a number that is not a contact yet. */
export function addPeopleSamples(state: ContactsState, server: StandIn): void {
  // Each contact is copied, so replacing a field in one server's state leaves the shared list as
  // it was for the next server.
  state.contacts.push(...addressBook.map((contact) => ({ ...contact })));
  // Used by both of Mats's chats, so that they point to the same person. The id has to equal the
  // one in the address book.
  const mats = { contact: { id: 'mats-berg', name: 'Mats Berg' }, phone: '+44 7700 900 118' };
  server.add(
    chat(
      'mats',
      'Mats Berg',
      25 * minutes,
      [
        'Do you still have my torque wrench?',
        '> I do, sorry! It’s in the car.',
        'No hurry. Could you bring it on Saturday? I want to do the trailer bearings afterwards.',
        '> Will do. Need a hand with them?',
        'That would be great. Lunch is on me.',
      ],
      { ...mats, network: signal, tags: ['rowing'], chat_tags: ['rowing'] },
    ),
    chat('mats-sms', 'Mats Berg', 9 * days, ['No data out here. Back at the slip by five.', '> Okay, see you there.'], {
      ...mats,
      network: sms,
    }),
    chat('unknown-number', '+44 7700 900 873', 3 * hours, ['Hi, it’s Sam from the sail loft. Your cover is ready.'], {
      network: sms,
      phone: '+44 7700 900 873',
      link: true,
    }),
  );
  // This thread is not created here. It must be on the server before this function runs, otherwise
  // the contact is silently left out.
  const ingrid = server.threads.get('ingrid');
  if (ingrid) ingrid.row.contact = { id: 'ingrid', name: 'Ingrid Solheim' };
}
