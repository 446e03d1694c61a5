import { expect, it } from 'vitest';
import type { SessionRow } from '~/core/sessions/rows/sessionRow';
import { briefingOpening, buildBriefing, toSpeechText } from './briefing';

const words = (count: number) => 'word '.repeat(count).trim();

it.each([
  ['## Done\n\n```js\nrun()\n```\nSee **[the log](https://example.org/log)**.', 'Done See the log.'],
  ['It is at https://example.org/a/b?c=1.', 'It is at example.org link.'],
  [`${words(70)}. ${words(50)}`, `${words(70)}.`],
  [`${words(24)}! ${words(99)}`, `${words(24)}! ${words(55)}…`],
])('makes text %# fit to be read', (markdown, spoken) => {
  expect(toSpeechText(markdown)).toBe(spoken);
});

function brief(...fields: Partial<SessionRow>[]): string {
  const rows = fields.map((row, at) => ({ session: `s${at}`, title: '', ...row }));
  const items = buildBriefing({
    rows,
    states: Object.fromEntries(rows.map(({ session }) => [session, 'approval'])),
    unread: (row) => row.marked_unread === true,
    isArchived: (row) => row.archived === true,
  });
  return briefingOpening(items) + items.map(({ say }) => say).join(' | ');
}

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

it('names the servers whose chats are missing', () => {
  const warning = 'I couldn’t get your chats from Home and Studio, so this may be out of date. ';
  expect(briefingOpening([], ['Home', 'Studio'])).toBe(warning);
});

it.each<[Partial<SessionRow>[], string]>([
  [[], 'Nothing waiting.'],
  [[{}, {}], '2 quiet chats.'],
  [[{ title: 'Tides', live: true }], '1 needs you. Tides needs you. | Nothing else.'],
])('sums up %j', (rows, said) => {
  expect(brief(...rows)).toBe(said);
});
