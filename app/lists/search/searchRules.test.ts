/*
 * Checks the steps from a search address to what the page shows: parsing and rewriting the
 * address, naming the filter, filtering hits and grouping them by thread. The later tests share
 * one parsed answer and one map of known rows, so a hit added there shifts the expected letters
 * and counts of several cases.
 */
import * as v from 'valibot';
import { beforeAll, expect, test } from 'vitest';
import type { SessionRow } from '~/core/model/sessionRow';
import { searchAnswer } from '~/core/search/searchAnswer';
import { loadLanguage, type Translate, translate } from '~/i18n/runtime';
import { addressOfChoices, choicesFromAddress, defaultNarrow } from './searchChoices';
import { filterLabel } from './searchLabels';
import { groupHitsByThread, shownHits } from './shownHits';

const fresh = {
  query: '',
  sort: 'newest',
  sections: defaultNarrow.sections,
} as const;
const choices = (address: string) => choicesFromAddress(address, fresh);

// The labels are compared as English text, so that language must be loaded before `filterLabel`
// translates.
beforeAll(() => loadLanguage('en'));

// A row with one string must come back unchanged; a second string is the expected rewrite. Unknown
// values drop out, `tools=true` among them, and sections take a fixed order.
test.each([
  ['?q=a%26b&tools=1&show=issues&project=r%20d&agent=codex&sort=best&sections=&who=me&when=day&kind=rooms&server=s'],
  ['?sections=memory,x,threads', '?sections=threads%2Cmemory'],
  ['?show=quiet&agent=x&sort=x&who=x&when=x&kind=x&tools=true', ''],
])('the address %s is written back in its plain form', (address, plain = address) => {
  expect(addressOfChoices(choices(address))).toBe(plain);
});

test.each([
  ['', 'Everything'],
  ['?sections=', 'No sections'],
  ['?sections=threads', 'Only Threads'],
  ['?sections=threads,messages&agent=codex&who=me', 'Codex · Without Documents, Memory · Me'],
])('the filter of %j is called %j', (address, label) => {
  expect(filterLabel(translate as Translate, choices(address))).toBe(label);
});

/**
 * The project equals the session, so filtering by project `b` picks the hits of thread `b`.
 */
const messageHit = (session: string, at: number) => ({ session, at, thread: { project: session } });
const answer = v.parse(searchAnswer, {
  threads: [{ session: 'a', project: 'a', live: true }],
  messages: [messageHit('a', 1), messageHit('b', 2), messageHit('c', 3), messageHit('a', 1)],
});
/**
 * Message hits here carry no flags, so `live` and `archived` come from these rows. Thread `c` has
 * none and counts as neither.
 */
const knownRows = new Map<string, SessionRow>([
  ['a', { session: 'a', title: '', live: true }],
  ['b', { session: 'b', title: '', archived: true, you_at: 5 }],
]);

// The last number counts hidden hits in the chosen sections only. All sections hold 1 thread and 4
// messages, so project `b` hides 5 - 1 = 4; with messages alone, `archived` hides 4 - 1 = 3.
test.each([
  [{}, 'a', 'abca', 0],
  [{ project: 'b' }, '', 'b', 4],
  [{ show: 'live' }, 'a', 'aa', 2],
  [{ show: 'archived', sections: ['messages'] }, '', 'b', 3],
  [{ show: 'sent' }, '', 'b', 4],
] satisfies [Partial<ReturnType<typeof choices>>, string, string, number][])(
  'the filter %j keeps the threads %j and the messages %j',
  (filter, threads, messages, hidden) => {
    const hits = shownHits(answer, { ...choices(''), ...filter }, knownRows);
    const sessions = (all: { session: string }[]) => all.map(({ session }) => session).join('');
    expect([sessions(hits.threads), sessions(hits.messages), hits.hidden]).toEqual([threads, messages, hidden]);
  },
);

test('a filter that hides every hit has not found “nothing” while there are further pages', () => {
  const isEmpty = (next?: number) =>
    shownHits({ ...answer, next }, { ...choices(''), project: 'x' }, knownRows).isEmpty;
  // Project `x` matches no hit, so `next` alone decides between the two results.
  expect([isEmpty(1), isEmpty()]).toEqual([false, true]);
});

test('threads with more hits come first, then those with newer ones', () => {
  // Thread `a` leads with two hits; `c` and `b` have one each, and time 3 beats time 2.
  expect(groupHitsByThread(answer.messages).map(([hit]) => hit?.session)).toEqual(['a', 'c', 'b']);
});
