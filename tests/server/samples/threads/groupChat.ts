/*
 * Builds a group chat from a short script of names and texts. Position in the script decides each
 * message's id and time, and the name decides its role: one name is the user, everyone else
 * becomes an assistant message with a sender.
 */
import { nowSeconds } from '~/lib/time';
import { sampleThread } from '../../fixtures';
import type { Json } from '../../http/answers';
import { message, type SampleThread } from '../../SampleThread';
import { minutes } from './script';

const me = 'You';

/**
 * The count and `mine` follow from the names, so they can't disagree: three names with `me` among
 * them give `count: 3, mine: true`.
 */
const reaction = (key: string, ...by: string[]) => ({ key, count: by.length, mine: by.includes(me), by });

/**
 * Ids count from 1, so the quoted `rowing-4` is the fourth entry. A line added before it would
 * shift the quote.
 */
const lines: [from: string, text: string, more?: Json][] = [
  ['Mats Berg', 'Forecast for Saturday is flat calm until noon. Shall we take the long way round the lighthouse?'],
  [
    'Priya Nair',
    'Yes! High water is at 8:40, so we should launch by eight.',
    { reactions: [reaction('👍', 'Mats Berg', 'Jon Aas', me)] },
  ],
  ['Priya Nair', 'I can bring the spare oars.'],
  [
    me,
    'I’ll bring coffee and cinnamon buns.',
    {
      reactions: [reaction('❤️', 'Priya Nair', 'Jon Aas'), reaction('☕', 'Mats Berg')],
      read_by: ['Mats', 'Priya', 'Jon'],
    },
  ],
  [
    'Jon Aas',
    'Last time the gulls got more of those than we did.',
    {
      reply_to: { id: 'rowing-4', text: 'I’ll bring coffee and cinnamon buns.', mine: true },
      reactions: [reaction('😂', 'Priya Nair', 'Mats Berg')],
    },
  ],
  ['Mats Berg', 'Does 7:30 at the boathouse work for everyone?'],
];

/** A chat of four people, with reactions, a quoted reply and read receipts. */
export function groupChat(): SampleThread {
  // Six messages, three minutes apart: the last is 25 minutes old.
  const start = nowSeconds() - 40 * minutes;
  const messages = lines.map(([from, text, more], index) =>
    message(from === me ? 'user' : 'assistant', text, {
      id: `rowing-${index + 1}`,
      at: start + index * 3 * minutes,
      ...(from !== me && { sender: { id: from.toLowerCase().replace(' ', '-'), name: from } }),
      ...more,
    }),
  );
  return sampleThread('Saturday rowing', messages, {
    session: 'rowing',
    harness: 'matrix',
    project: '',
    cwd: '',
    network: { id: 'signal', name: 'Signal' },
  });
}
