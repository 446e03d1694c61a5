import { beforeEach, expect, test } from 'vitest';
import { pairedWithBoth, startCore } from '~/core/net/testCore';

let server: { text: string; at: number } | 'down';
let core: Awaited<ReturnType<typeof startCore>>;
let drafts: typeof import('./drafts');
let refs: typeof import('./refs');

beforeEach(async () => {
  server = { text: '', at: 0 };
  core = await startCore({ ...pairedWithBoth(), 'mivora.chat.draft.odd': '{"text":7,"at":"12"}' }, () => server);
  drafts = await import('./drafts');
  refs = await import('./refs');
});

const pushes = () =>
  core.sent.filter(({ method, path }) => method === 'POST' && path === '/draft').map(({ body }) => body);

const join = (...texts: string[]) => texts.join(' + ');
const draft = (text: string, at: number, serverAt?: number, seen?: number[]) => ({ text, at, serverAt, seen });

test.each([
  ['taken, then changed elsewhere by a clock that is behind', draft('a', 200, 200, [200]), 'b', 100, 'theirs'],
  ['taken, then emptied elsewhere', draft('a', 100, 100), '', 200, 'theirs'],
  ['taken by a server that has forgotten it', draft('a', 100, 100), '', 0, 'ours'],
  ['typed on after a push whose answer was lost', draft('a new', 300, 100, [100, 200]), 'an', 200, 'ours'],
  ['never taken, and emptied elsewhere', draft('a', 100, 0), '', 200, 'ours'],
  ['never taken, and another one elsewhere', draft('a', 200, 0), 'b', 100, 'both'],
  ['never taken, but continued elsewhere', draft('a', 100, 0), 'a and b', 200, 'theirs'],
  ['sent before the one from elsewhere was seen', draft('', 200, 0), 'b', 100, 'theirs'],
  ['of an earlier version, and newer elsewhere', draft('a', 100), 'b', 200, 'theirs'],
  ['of an earlier version, and older elsewhere', draft('a', 100), 'b', 50, 'ours'],
])('a draft that was %s', (_, ours, text, at, expected) => {
  expect(drafts.whoseWords(ours, ours, { text, at })).toBe(expected);
});

test('words of two devices that have not seen each other’s come together, and nothing is sent before', async () => {
  server = { text: 'typed there', at: 900 };
  const pulling = drafts.syncDraft('a', join);
  drafts.writeDraft('a', 'typed here', 100);
  void drafts.pushDraft('a');
  await pulling;
  expect(drafts.readDraft('a').text).toBe('typed there + typed here');
  await expect.poll(pushes).toEqual([{ session: 'a', text: 'typed there + typed here', at: 900.001 }]);

  server = { text: 'gone on', at: 50 };
  await expect.poll(() => drafts.readDraft('a').serverAt).toBe(900.001);
  await drafts.syncDraft('a', join);
  expect(drafts.readDraft('a')).toMatchObject(server);
  expect(pushes()).toHaveLength(1);
});

test('a draft is pushed once and retried after a failure; a new chat’s draft is never pushed', async () => {
  drafts.writeDraft('a', 'x', 1);
  server = 'down';
  await drafts.pushDraft('a');
  server = { text: '', at: 0 };
  await Promise.all([drafts.pushDraft('a'), drafts.pushDraft('a')]);
  drafts.writeDraft(drafts.newChatDraftKey, 'x');
  await drafts.pushDraft(drafts.newChatDraftKey);
  // Another window has sent this one.
  drafts.draftStore('a').set({ text: 'y', at: 2, serverAt: 2 });
  await drafts.pushDraft('a');
  expect(pushes()).toHaveLength(2);
});

test('sending clears the draft here and on the server, but keeps text typed meanwhile', () => {
  drafts.writeDraft('a', 'sent\n');
  drafts.clearDraftAfterSend('a', 'sent');
  expect(drafts.hasDraft('a')).toBe(false);
  expect(pushes()).toMatchObject([{ session: 'a', text: '' }]);
  drafts.writeDraft('a', 'next line');
  drafts.clearDraftAfterSend('a', 'sent');
  expect(drafts.readDraft('a').text).toBe('next line');
});

test('a list is sorted by the newer draft; one that was emptied here hides an older one', () => {
  drafts.writeDraft('a', ' ', 100);
  drafts.writeDraft('b', 'x', 100);
  expect([drafts.draftTime('a', 50), drafts.draftTime('a', 150), drafts.draftTime('b', 50)]).toEqual([
    undefined,
    150,
    100,
  ]);
  expect([drafts.draftTime('c'), drafts.readDraft('odd')]).toEqual([undefined, { text: '', at: 12 }]);
});

test('references in a text resolve to their conversations', () => {
  drafts.writeDraft('a', 'compare \n');
  refs.insertRef('a', '[Plan]  of\nspring', 's1');
  refs.rememberRef('x'.repeat(100), 's2');
  const { text } = drafts.readDraft('a');
  expect(text).toBe('compare @[Plan of spring] ');
  expect(refs.refsInText(`${text}${refs.refToken('x'.repeat(100))} @[constructor] @[unknown]`)).toEqual({
    'Plan of spring': 's1',
    [`${'x'.repeat(79)}…`]: 's2',
  });
  expect([refs.refsInText('@[unknown]'), refs.refToken('[]')]).toEqual([undefined, '@[Untitled]']);

  for (let at = 0; at < 199; at += 1) {
    if (at === 198) refs.rememberRef('Plan of spring', 's1');
    refs.rememberRef(`t${at}`, 's');
  }
  expect(refs.refsInText(text)).toBeDefined();
  expect(refs.refsInText(refs.refToken('x'.repeat(100)))).toBeUndefined();
});

test('spoken phrases are remembered as unsent for as long as the draft holds them as words of their own', () => {
  const unsent = () => drafts.readDraft('a').unsent;
  drafts.writeDraft('a', 'No, call 東京タワー');
  drafts.noteUnsent('a', ['No', 'Tokyo', ',', '東京']);
  expect(unsent()).toEqual(['No', '東京']);
  drafts.writeDraft('a', 'Nothing is to be deleted, only');
  expect(unsent()).toBeUndefined();
});
