/*
 * Generates chat rooms by position rather than from a list. pastRooms decides from the position
 * whether a room is a group or a person, and room derives the age, last words, network and marks
 * from it. Nothing is random, so the same count and prefix give the same rooms, and the remainders
 * used here decide which combinations turn up.
 */
import { nowSeconds } from '~/lib/time';
import { sampleThread } from '../../fixtures';
import type { Json } from '../../http/answers';
import { message, type SampleThread } from '../../SampleThread';
import { hours, minutes } from './script';

const signal = { id: 'signal', name: 'Signal', account: { id: 'signal-ada', name: 'Ada' } };
const whatsApp = { id: 'whatsapp', name: 'WhatsApp', account: { id: 'whatsapp-private', name: 'Private' } };
const workPhone = { ...whatsApp, account: { id: 'whatsapp-work', name: 'Work' } };
const telegram = { id: 'telegram', name: 'Telegram', account: { id: 'telegram-ada', name: 'Ada' } };
/**
 * Neighbouring entries differ, also from the last back to the first. pastRooms relies on this to
 * give a person's second room another network or account.
 */
const networks = [signal, whatsApp, telegram, whatsApp, signal, workPhone];

const firstNames = ['Noor', 'Élodie', 'Mateo', 'Sanna', 'Kenji', 'Priya', 'Oskar', 'Zoë', 'Tariq', 'Freya', 'Luca'];
const lastNames = ['Haddad', 'Marchand', 'Ortega', 'Lindqvist', 'Mori', 'Nair', 'Brandt', 'Okafor'];
const groups = ['Rowing club', 'Allotment neighbours', 'Sunday lunch', 'Harbour volunteers', 'Book circle', 'Choir'];

const lastWords = [
  'Are we still on for Thursday? I can do any time after six.',
  'The keys are under the blue pot. Help yourself to the tomatoes!',
  'Thanks, that worked. I owe you a coffee.',
  'Running ten minutes late, sorry. Order without me.',
  'Did you see the forecast? High water is at 6:40, so we should be on the pontoon by six at the latest. I’ll bring the flasks and the spare oars, if you can pick up Sanna on the way. If the wind is above force five we go for breakfast instead, and try again on Sunday when it should have turned.',
  'Happy birthday! Have a wonderful day.',
  'I sent the invoice this morning. Tell me if anything is missing.',
];

function room(session: string, title: string, at: number, row: Json): SampleThread {
  // The power is applied before the multiplication, so the gaps widen with the position: position
  // 0 is 12 minutes old, position 4 about 7.7 hours and position 10 a little over 28 hours.
  const time = nowSeconds() - 12 * minutes - at ** 1.45 * hours;
  const text = lastWords[at % lastWords.length] ?? '';
  const messages = [
    message('user', 'Hi! How are things?', { at: time - 40 * minutes }),
    message('assistant', text, { at: time, sender: { id: session, name: title } }),
  ];
  const thread = sampleThread(title, messages, {
    session,
    harness: 'matrix',
    project: '',
    cwd: '',
    recap: { text: text.length > 280 ? `${text.slice(0, 279)}…` : text, at: time },
    read_up_to: { at: time },
    network: networks[at % networks.length],
    marked_unread: at === 0 || at === 3,
    archived: at > 15 && at % 4 === 0,
    ...(at === 5 && { muted: { until: null } }),
    ...row,
  });
  thread.replyTo = () => 'Sounds good!';
  return thread;
}

/** Chats with people on three networks: some people on two of them, and a few groups. */
export function pastRooms(count: number, prefix: string): SampleThread[] {
  return Array.from({ length: count }, (_, at) => {
    const session = `${prefix}-${at + 1}`;
    // Positions 2, 6, 10 and so on take the groups in order. From 26 on the list has run out, the
    // lookup gives undefined, and the position becomes a person instead.
    const group = at % 4 === 2 && groups[(at - 2) / 4];
    if (group) return room(session, group, at, { spaces: ['group:clubs'], tags: ['clubs'] });
    // Adding the count makes lists of different lengths start at different names. With 11 first
    // and 8 last names, a full name repeats only after 88 positions.
    const nth = at + count;
    const name = `${firstNames[nth % firstNames.length]} ${lastNames[nth % lastNames.length]}`;
    const isFamily = at % 5 === 1;
    const row = {
      contact: { id: `person-${session}`, name },
      spaces: isFamily ? ['inbox', 'group:family'] : [at < 20 ? 'inbox' : 'people'],
      tags: isFamily ? ['family'] : [],
    };
    // Moving on by seven picks the next network but the same last words, as there are seven texts.
    // Both rooms share one row, and so the same contact id.
    const second = at % 7 === 0 ? [room(`${session}-b`, name, at + 7, row)] : [];
    return [room(session, name, at, row), ...second];
  }).flat();
}
