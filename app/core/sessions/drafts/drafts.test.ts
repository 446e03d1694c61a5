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

test('the newest draft wins, whichever device it was typed on', async () => {
  drafts.writeDraft('a', 'typed here', 100);
  server = { text: 'older', at: 50 };
  expect(await drafts.pullDraft('a')).toBeNull();
  await expect.poll(pushes).toEqual([{ session: 'a', text: 'typed here', at: 100 }]);

  server = { text: 'typed there', at: 200 };
  const newer = await drafts.pullDraft('a');
  expect(newer).toEqual(server);
  drafts.adoptDraft('a', server);
  await drafts.pushDraft('a');
  expect(drafts.readDraft('a')).toMatchObject(server);
  expect(pushes()).toHaveLength(1);

  server = { text: 'typed there', at: 300 };
  expect(await drafts.pullDraft('a')).toBeNull();
  expect(pushes()).toHaveLength(1);
});

test('a draft that another device has emptied goes here too, but not words that the server never had', async () => {
  drafts.writeDraft('a', 'typed offline', 100);
  server = { text: '', at: 200 };
  expect(await drafts.pullDraft('a')).toBeNull();
  await expect.poll(pushes).toEqual([{ session: 'a', text: 'typed offline', at: 200.001 }]);
  await drafts.pushDraft('a');
  server = { text: '', at: 300 };
  expect(await drafts.pullDraft('a')).toEqual(server);
});

test('text typed during a fetch is not overwritten by an older draft', async () => {
  server = { text: 'theirs', at: 100 };
  const pulling = drafts.pullDraft('a');
  drafts.writeDraft('a', 'ours', 200);
  expect(await pulling).toBeNull();
  await expect.poll(pushes).toHaveLength(1);
});

test('a draft is pushed once and retried after a failure; a new chat’s draft is never pushed', async () => {
  drafts.writeDraft('a', 'x', 1);
  server = 'down';
  await drafts.pushDraft('a');
  server = { text: '', at: 0 };
  await Promise.all([drafts.pushDraft('a'), drafts.pushDraft('a')]);
  drafts.writeDraft(drafts.newChatDraftKey, 'x');
  await drafts.pushDraft(drafts.newChatDraftKey);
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
