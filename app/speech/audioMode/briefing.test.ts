/*
 * Checks the text that is read aloud and the briefing built from chat rows. Whole briefings are
 * compared as one string, with a bar between the lines.
 */
import { expect, it } from 'vitest';
import type { SessionRow } from '~/core/model/sessionRow';
import { BriefingQueue, briefingOpening, buildBriefing, toSpeechText } from './briefing';

const words = (count: number) => 'word '.repeat(count).trim();

// The limit is 400 characters, and a sentence end counts only past 200. 70 words and a full stop
// make 350, so the cut falls there; 24 words and a mark make 120, so the text runs on to its last
// space.
it.each([
  ['## Done\n\n```js\nrun()\n```\nSee **[the log](https://example.org/log)**.', 'Done See the log.'],
  ['It is at https://example.org/a/b?c=1.', 'It is at example.org link.'],
  [`${words(70)}. ${words(50)}`, `${words(70)}.`],
  [`${words(24)}! ${words(99)}`, `${words(24)}! ${words(55)}…`],
  [`${words(50)}. ${words(9)} Dr. J. Berg, 3. May kl. 14 ${words(50)}`, `${words(50)}.`],
  [`OK ${'今晚退潮。'.repeat(99)}`, `OK ${'今晚退潮。'.repeat(79)}`],
  [`OK ${'今晚退潮'.repeat(120)}`, `OK ${'今晚退潮'.repeat(99)}今…`],
])('makes text %# fit to be read', (markdown, spoken) => {
  expect(toSpeechText(markdown)).toBe(spoken);
});

function brief(...fields: Partial<SessionRow>[]): string {
  const rows = fields.map((row, at) => ({ session: `s${at}`, title: '', ...row }));
  // Every row gets a question, but it counts only for a live one.
  const briefing = buildBriefing({
    rows,
    questions: new Map(rows.map(({ session }) => [session, 1])),
    missing: [],
    isPartial: false,
  });
  const queue = new BriefingQueue(() => briefing);
  const lines = [queue.line];
  // One step for each waiting chat, so the last step lands on the summary.
  for (const _ of briefing.waiting) {
    const fetched = queue.upcomingLine;
    queue.next();
    // The line announced as upcoming must equal the one then read, or a clip fetched ahead would
    // be of no use.
    expect(queue.line.join('')).toBe(fetched);
    lines.push(queue.line);
  }
  return briefingOpening(briefing) + lines.map((line) => line.join('')).join(' | ');
}

// Old comes second because its recap time of 1 outranks its row time of 8. Archived and sealed
// chats are not counted, which leaves Ended as the quiet one.
it('reads what needs the user, then what is unread, each newest first, and counts the rest', () => {
  expect(
    brief(
      {
        harness: 'matrix',
        title: 'Room',
        contact: { id: 'c', name: 'Ana' },
        marked_unread: true,
        recap: { text: 'Hi!', at: 9 },
      },
      { title: 'Old', live: true, marked_unread: true, at: 8, recap: { text: '```\ncode\n```', at: 1 } },
      { live: true, at: 2 },
      { title: 'Ended' },
      { title: 'Archived', live: true, archived: true },
      { title: 'Sealed', live: true, sealed: true },
    ),
  ).toBe('2 need you, 1 unread. A thread needs you. | Old needs you. | Ana. Hi! | And 1 quiet chat.');
});

it.each<[Partial<SessionRow>[], string]>([
  [[], 'Nothing waiting.'],
  [[{}, {}], '2 quiet chats.'],
  [[{ title: 'Tides', live: true }], '1 needs you. Tides needs you. | Nothing else.'],
])('sums up %j', (rows, said) => {
  expect(brief(...rows)).toBe(said);
});
