import { beforeEach, expect, test, vi } from 'vitest';
import { pairedWithBoth, startCore } from '~/core/net/testCore';

let server: { text: string; at: number } | 'down';
let core: Awaited<ReturnType<typeof startCore>>;
let drafts: typeof import('./drafts');
let refs: typeof import('./refs');
let box: import('./box').Box;
let sync: typeof import('./serverDraft');
let waiting: typeof import('./waiting');

beforeEach(async () => {
  server = { text: '', at: 0 };
  core = await startCore(
    { ...pairedWithBoth(), 'mivora.chat.draft.odd': '{"text":7,"at":"12"}' },
    ({ method, body }) => {
      if (method === 'POST' && server !== 'down') server = body as typeof server;
      return server;
    },
  );
  drafts = await import('./drafts');
  refs = await import('./refs');
  box = (await import('./box')).boxOf('a');
  sync = await import('./serverDraft');
  waiting = await import('./waiting');
});

const pushes = () =>
  core.sent.flatMap(({ method, path, body }) =>
    method === 'POST' && path === '/draft' ? (body as { text: string }).text : [],
  );
const beside = () => waiting.waitingOf('a').map(({ text }) => text);

const shared = { text: 'a new', at: 100, serverAt: 100 };
const typed = { text: 'a new', at: 100, serverAt: 0 };
const gone = { text: '', at: 100, serverAt: 0 };

test.each<[string, Partial<import('./drafts').Draft>, string, number, string, string?]>([
  [
    'taken, then changed elsewhere by a clock that is behind',
    { ...shared, at: 200, serverAt: 200 },
    'a newer',
    100,
    'in the box',
  ],
  ['taken, then replaced elsewhere by something else', shared, 'b', 200, 'in place of ours'],
  ['taken, then changed in the middle elsewhere', shared, 'a b', 200, 'in the box'],
  ['taken, then replaced by something similar that was written without it', shared, 'a b', 90, 'in place of ours'],
  ['taken, then emptied elsewhere', shared, '', 200, 'in the box', 'in the box'],
  ['taken, then emptied by a device that had not read it', shared, '', 90, 'replaced', 'replaced'],
  ['taken by a server that has forgotten it', shared, '', 0, 'replaced', 'replaced'],
  [
    'typed on after a push whose answer was lost',
    { ...typed, at: 300, seen: [200] },
    'an',
    200,
    'replaced',
    'replaced',
  ],
  ['never taken, and emptied elsewhere', typed, '', 200, 'replaced', 'replaced'],
  ['never taken, and another one elsewhere', typed, 'b', 200, 'beside', 'beside'],
  ['never taken, but continued elsewhere', typed, 'a new and b', 200, 'in the box', 'beside'],
  ['never taken, though a part of it was', typed, 'new', 200, 'replaced', 'replaced'],
  ['never taken, and holds another one as a part of a word', typed, 'ne', 200, 'beside', 'beside'],
  ['empty, while another one was written elsewhere', gone, 'b', 200, 'in the box', 'beside'],
  ['empty, and was for an answer', { ...gone, replyTo: { id: 'm', text: '' } }, 'b', 200, 'beside', 'beside'],
])('a draft that was %s', (_, draft, text, at, whenOpened, whileWritten = 'beside') => {
  const ours = { text: '', at: 0, ...draft };
  const place = (isTouched: boolean) => sync.placeOf({ text, at }, { asked: ours, ours, isTouched, isAside: false });
  expect([place(false), place(true)]).toEqual([whenOpened, whileWritten]);
});

test('a file that was being chosen for an empty box doesn’t join what another device has written', async () => {
  const purpose = box.purpose();
  server = { text: 'Dear Ann', at: 900 };
  await sync.syncDraft('a');
  box.attach(['/quay.png'], purpose);
  expect([box.text(), beside()]).toEqual(['Dear Ann', ['Shared file: /quay.png']]);
});

test('another device’s words wait beside the box while something else is written in it, and nothing replaces them', async () => {
  server = { text: 'Half a sentence', at: 900 };
  box.write('Yes');
  expect(await sync.syncDraft('a')).toBe(false);
  expect([box.text(), beside(), pushes()]).toEqual(['Yes', ['Half a sentence'], []]);
  box.empty();
  await sync.syncDraft('a');
  // Nobody writes here any more, so the box shows them.
  expect([box.text(), beside(), pushes()]).toEqual(['Half a sentence', [], []]);
});

test('what is written while the server’s draft is being read stays in the box', async () => {
  box.write('At');
  await sync.syncDraft('a');
  server = {
    at: 9e9,
    get text() {
      box.write('At six');
      return 'No';
    },
  };
  await sync.syncDraft('a');
  expect([box.text(), beside()]).toEqual(['At six', ['No']]);
});

test('what stands in an open box stays there, though another device has gone on', async () => {
  sync.openBox('a');
  box.write('At six');
  await sync.syncDraft('a');
  server = { text: 'No', at: 9e9 };
  await sync.syncDraft('a');
  expect([box.text(), beside()]).toEqual(['At six', ['No']]);
});

test('words that wait beside the box change places with those in it, and go once they are dropped', async () => {
  server = { text: 'There', at: 900 };
  box.write('Here');
  await sync.syncDraft('a');
  box.takeUp(waiting.waitingOf('a')[0]?.id ?? '');
  expect([box.text(), beside()]).toEqual(['There', ['Here']]);
  box.drop(waiting.waitingOf('a')[0]?.id ?? '');
  expect([box.text(), beside()]).toEqual(['There', []]);
});

test('what an earlier version of the app has replaced stays beside the box', async () => {
  box.write('The whole report');
  await sync.syncDraft('a');
  expect(pushes()).toEqual(['The whole report']);
  server = { text: 'https://a.test', at: 9e9 };
  await sync.syncDraft('a');
  expect([box.text(), beside()]).toEqual(['https://a.test', ['The whole report']]);
});

test('a draft is not sent unless the server’s has been read, and a new chat’s draft never', async () => {
  box.write('x');
  server = 'down';
  await sync.syncDraft('a');
  sync.pushLast('a');
  expect(pushes()).toEqual([]);
  server = { text: '', at: 0 };
  await Promise.all([sync.syncDraft('a'), sync.syncDraft('a')]);
  const { boxOf } = await import('./box');
  boxOf(drafts.newChatDraftKey).add('x');
  await sync.syncDraft(drafts.newChatDraftKey);
  expect(pushes()).toEqual(['x']);
});

test('what a page sends at its end is dated before what another device has written since it was read', async () => {
  vi.useFakeTimers({ toFake: ['Date'] });
  await sync.syncDraft('a');
  const there = { text: 'At seven', at: Date.now() / 1_000 + 5 };
  server = there;
  vi.setSystemTime(Date.now() + 10_000);
  box.write('At six');
  sync.pushLast('a');
  await vi.waitFor(() => expect(server).toMatchObject({ text: 'At six' }));
  expect(server).toHaveProperty(
    'at',
    expect.toSatisfy((at: number) => at < there.at),
  );
  // Words that were sent leave the server, too, if the page ends before it was asked again.
  await vi.waitFor(() => expect(drafts.readDraft('a').serverAt).toBeGreaterThan(0));
  box.write('');
  sync.pushLast('a');
  await vi.waitFor(() => expect(server).toMatchObject({ text: '' }));
  vi.useRealTimers();
});

test('the beginning of a text that another device has finished and sent goes, unless it is being sent here', async () => {
  box.write('Buy milk and');
  await sync.syncDraft('a');
  // That device has not emptied it yet.
  server = { text: 'Buy milk and eggs', at: 9e9 };
  await box.dropSent((text) => text === 'Buy milk and eggs');
  expect([box.text(), beside(), pushes()]).toEqual(['', [], ['Buy milk and']]);

  box.write('See this');
  await sync.syncDraft('a');
  sync.holdBox('a');
  server = { text: '', at: 9.1e9 };
  await box.dropSent((text) => text === 'See this');
  expect(box.text()).toBe('See this');
});

test('files and words go to what they were begun for', () => {
  const mine = { id: 'm1', text: 'At five', edit: true };
  box.write('New');
  box.setTarget(mine);
  box.attach(['/new.png'], '');
  box.attach(['/edit.png']);
  expect([box.text(), drafts.readDraft('a').text]).toEqual([
    'At five\n\nShared file: /edit.png',
    'New\n\nShared file: /new.png',
  ]);
  const purpose = box.purpose();
  box.showDraft();
  box.changeFor(purpose, ({ words, files }) => ({ words: `${words} sharp`, files }));
  expect(drafts.readDraft('a').laterEdits).toMatchObject([{ text: 'At five sharp\n\nShared file: /edit.png' }]);
});

test('a list is sorted by the newer draft; one that was emptied here hides an older one', () => {
  drafts.draftStore('a').set({ text: '', at: 100 });
  drafts.draftStore('b').set({ text: 'x', at: 100 });
  expect([drafts.draftTime('a', 50), drafts.draftTime('a', 150), drafts.draftTime('b', 50)]).toEqual([
    undefined,
    150,
    100,
  ]);
  expect([drafts.draftTime('c'), drafts.readDraft('odd')]).toEqual([undefined, { text: '', at: 12 }]);
});

test('references in a text resolve to their conversations', () => {
  box.write('compare \n', ['/a.png']);
  box.refer('[Plan]  of\nspring', 's1', 'https://home.test');
  refs.rememberRef('x'.repeat(100), 's2');
  const { words: text, files } = box.content();
  expect([text, files]).toEqual(['compare @[Plan of spring] ', ['/a.png']]);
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
  box.write('No, call 東京タワー');
  box.noteUnsent(['No', 'Tokyo', ',', '東京']);
  expect(unsent()).toEqual(['No', '東京']);
  box.write('Nothing is to be deleted, only');
  expect(unsent()).toBeUndefined();
});
