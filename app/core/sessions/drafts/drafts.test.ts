/*
 * Runs the draft modules against a fake core whose answers come from one shared variable, and
 * checks where words end up: in the box, beside it, or on the server. The setup starts that core
 * anew for each test and then imports the modules under test. A test plays another device by
 * assigning `server`, calls `syncDraft`, `pushLast` or `dropSent`, and compares the box, the
 * waiting words and the pushes that the core recorded. A POST writes its body back into `server`,
 * so a later read gives what this device last pushed.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { pairedWithBoth, startCore } from '~/core/net/testCore';

let server: { text: string; at: number } | 'down';
let core: Awaited<ReturnType<typeof startCore>>;
/**
 * Only types are taken from these modules here. The modules keep stores in module-level maps, so
 * they are loaded in the setup, once the core and its stored entries exist.
 */
let drafts: typeof import('./drafts');
let refs: typeof import('~/core/api/conversations/refs');
let box: import('./box').Box;
let sync: typeof import('./serverDraft');

beforeEach(async () => {
  server = { text: '', at: 0 };
  // The stored entry has fields of the wrong type. The test of `draftTime` reads it back as an
  // empty text with the time 12, since `at` goes through `Number`.
  core = await startCore(
    { ...pairedWithBoth(), 'mivora.chat.draft.odd': '{"text":7,"at":"12"}' },
    ({ method, body }) => {
      // While the server is 'down', a POST changes nothing, so the test alone decides when it
      // answers again.
      if (method === 'POST' && server !== 'down') server = body as typeof server;
      return server;
    },
  );
  drafts = await import('./drafts');
  refs = await import('~/core/api/conversations/refs');
  box = (await import('./box')).boxOf('a');
  sync = await import('./serverDraft');
});

/**
 * An emptied draft counts as a push: `flatMap` drops the empty array of another request but keeps
 * an empty string as an entry.
 */
const pushes = () =>
  core.sent.flatMap(({ method, path, body }) =>
    method === 'POST' && path === '/draft' ? (body as { text: string }).text : [],
  );
/**
 * The store also lists the words that are in the box while the draft waits. Those have `hasBox`
 * and are left out, as are entries without text.
 */
const waiting = () =>
  drafts
    .waitingStore('a')
    .get()
    .filter(({ text, hasBox }) => text && !hasBox);
const beside = () => waiting().map(({ text }) => text);

// Each row gives the name, this device's draft with the texts known to be taken, the server's text
// and its time, then the place in an untouched box and in a touched one. The last is 'beside' if
// omitted. For example, 'a' with 'a b' on the server gives way in an untouched box, but in a
// touched one 'a b' waits beside.
test.each<[string, Partial<import('./drafts').Draft> & { taken?: string[] }, string, number, string, string?]>([
  ['taken, then changed elsewhere', { text: 'a new', taken: ['a new'] }, 'a newer', 1, 'in the box'],
  ['taken, then replaced elsewhere', { text: 'a new', taken: ['a new'] }, 'b', 1, 'in the box'],
  ['taken, then emptied elsewhere', { text: 'a new', taken: ['a new'] }, '', 1, 'in the box', 'in the box'],
  ['taken, and the server has none any more', { text: 'a new', taken: ['a new'] }, '', 0, 'in the box', 'in the box'],
  [
    'typed on after a push whose answer was lost',
    { text: 'a new', taken: ['', 'an'] },
    'an',
    1,
    'replaced',
    'replaced',
  ],
  ['never taken, and emptied elsewhere', { text: 'a new' }, '', 1, 'replaced', 'replaced'],
  ['on its way, and another one elsewhere', { text: 'a new', taken: ['', 'a new'] }, 'b', 1, 'beside'],
  ['on its way, and was continued elsewhere', { text: 'a', taken: ['', 'a'] }, 'a b', 1, 'in the box'],
  ['never taken, though a part of it was', { text: 'a new' }, 'new', 1, 'replaced', 'replaced'],
  ['never taken, and holds another one as a part of a word', { text: 'a new' }, 'ne', 1, 'beside'],
  ['empty, while another one was written elsewhere', { text: '' }, 'b', 1, 'in the box'],
  ['empty, and was for an answer', { text: '', replyTo: { id: 'm', text: '' } }, 'b', 1, 'beside'],
])('a draft that was %s', (_, { taken = [''], ...draft }, text, at, whenOpened, whileWritten = 'beside') => {
  // The row's fields come last, so they win over these defaults.
  const ours = { id: '', text: '', at: 0, ...draft };
  const place = (isTouched: boolean) => sync.placeOf({ text, at }, { ours, taken, isTouched, isAside: false });
  expect([place(false), place(true)]).toEqual([whenOpened, whileWritten]);
});

test('a file that was being chosen for an empty box doesn’t join what another device has written', async () => {
  // The id is read before the sync, so it names the empty box and not the words that the sync puts
  // there. The file attached with it therefore has to wait beside 'Dear Ann'.
  const id = box.id();
  server = { text: 'Dear Ann', at: 900 };
  await sync.syncDraft('a');
  box.attach(['/quay.png'], id);
  expect([box.text(), beside()]).toEqual(['Dear Ann', ['Shared file: /quay.png']]);
});

test('another device’s words wait beside the box while something else is written in it, and nothing replaces them', async () => {
  server = { text: 'Half a sentence', at: 900 };
  box.write('Yes');
  expect(await sync.syncDraft('a')).toBe(false);
  expect([box.text(), beside(), pushes()]).toEqual(['Yes', ['Half a sentence'], []]);
  // Emptying the box is what lets the next sync move the waiting words into it. Until then 'Yes'
  // is not pushed either, as it would replace words that exist only on the server.
  box.take();
  await sync.syncDraft('a');
  // Nobody writes here any more, so the box shows them.
  expect([box.text(), beside(), pushes()]).toEqual(['Half a sentence', [], []]);
});

test('what is written while the server’s draft is being read stays in the box', async () => {
  box.write('At');
  await sync.syncDraft('a');
  // The getter types into the box at the moment the answer's text is read, which puts the change
  // between the request and the handling of its answer. The time is far in the future, so the
  // server's draft is the newer one.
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
  // The server takes 'At six' here. By the table above, 'No' could then replace it in an untouched
  // box; the open box has to prevent that.
  await sync.syncDraft('a');
  server = { text: 'No', at: 9e9 };
  await sync.syncDraft('a');
  expect([box.text(), beside()]).toEqual(['At six', ['No']]);
});

test('nothing comes into a box that the user speaks to, also when the page shows again', async () => {
  const release = sync.holdBox('a');
  server = { text: 'Dear boss, I quit', at: 900 };
  // The second round shows that opening and syncing again neither fills the held box nor adds the
  // same words beside it twice.
  for (let times = 0; times < 2; times++) {
    sync.openBox('a');
    await sync.syncDraft('a');
    expect([box.text(), beside()]).toEqual(['', ['Dear boss, I quit']]);
  }
  release();
});

test('words that are being spoken still belong to the box from which another device has sent the draft', async () => {
  box.write('At six');
  await sync.syncDraft('a');
  // What was begun for the words finds them by this id, so emptying the box must not change it.
  const id = box.id();
  server = { text: '', at: 900 };
  await box.dropSent(() => true);
  expect([box.text(), box.id()]).toEqual(['', id]);
});

test('words that wait beside the box change places with those in it, and go once they are dropped', async () => {
  server = { text: 'There', at: 900 };
  box.write('Here');
  await sync.syncDraft('a');
  box.show(waiting()[0]?.id);
  expect([box.text(), beside()]).toEqual(['There', ['Here']]);
  // The list has to be read again after the exchange: its first entry is now 'Here', and dropping
  // that leaves 'There' in the box.
  box.take(waiting()[0]?.id);
  expect([box.text(), beside()]).toEqual(['There', []]);
});

test('a draft is not sent unless the server’s has been read, and a new chat’s draft never', async () => {
  box.write('x');
  server = 'down';
  await sync.syncDraft('a');
  sync.pushLast('a');
  expect(pushes()).toEqual([]);
  server = { text: '', at: 0 };
  // Two syncs at the same time must end in a single push. The new chat below holds the same text,
  // so a second 'x' in the list would reveal either mistake.
  await Promise.all([sync.syncDraft('a'), sync.syncDraft('a')]);
  const { boxOf } = await import('./box');
  boxOf(drafts.newChatDraftKey).put({ text: 'x' });
  await sync.syncDraft(drafts.newChatDraftKey);
  expect(pushes()).toEqual(['x']);
});

test('what a page sends at its end replaces only what it has read', async () => {
  await sync.syncDraft('a');
  box.write('At six');
  sync.pushLast('a');
  // `pushLast` is not awaited, so the test polls until the push has arrived.
  await expect.poll(() => server).toMatchObject({ text: 'At six' });
  // Words that were sent leave the server, too.
  await expect.poll(drafts.takenStore('a').get).toEqual(['At six']);
  box.write('');
  sync.pushLast('a');
  await expect.poll(() => server).toMatchObject({ text: '' });
  // Another device writes after the last push. The sync puts its words beside the box, and the
  // final `pushLast` must leave them on the server.
  server = { text: 'At seven', at: 1 };
  box.write('At eight');
  await sync.syncDraft('a');
  sync.pushLast('a');
  expect([server, beside()]).toMatchObject([{ text: 'At seven' }, ['At seven']]);
});

test.each([
  ['keeps', undefined, 'Half a message'],
  ['has lost', { text: '', at: 0 }, 'Message 3'],
])('a draft waits beside a message that is changed, also if the server %s it', async (_, lost, expected) => {
  box.write('Half a message');
  await sync.syncDraft('a');
  box.layAside();
  box.put({ text: 'Message 3' });
  // The page is put away before it has read the server's draft again.
  sync.pushLast('a');
  // Without a replacement the server keeps 'Half a message'. With an empty text and the time 0 it
  // has no draft any more, and so takes 'Message 3' from the box.
  server = lost ?? server;
  await sync.syncDraft('a');
  expect([beside(), server]).toMatchObject([['Half a message'], { text: expected }]);
});

test('an answer from before the words were sent doesn’t bring them back', async () => {
  box.write('At six');
  await sync.syncDraft('a');
  // Twenty turns of the event loop let pending promise callbacks run, so a wrong effect of the
  // late answer would show before the comparison.
  const rest = async () => {
    for (let turn = 0; turn < 20; turn += 1) await new Promise(setImmediate);
  };
  let answer = () => {};
  // The stream stays open until `answer` is called. `start` runs as the stream is constructed, so
  // `answer` is already the real function by the time it is used.
  const body = new ReadableStream({
    start(stream) {
      answer = () => {
        stream.enqueue(new TextEncoder().encode('{"text":"At six","at":900}'));
        stream.close();
      };
    },
  });
  server = new Response(body) as never;
  box.take();
  await expect.poll(() => core.sent.at(-1)?.method).toBe('GET');
  // The page is put away, and its last push is quicker than what it has asked before.
  sync.pushLast('a');
  await expect.poll(() => server).toMatchObject({ text: '' });
  // The order matters: the empty text has reached the server before the older answer, still saying
  // 'At six', is let through.
  await rest();
  answer();
  await rest();
  expect([box.text(), beside(), server, drafts.takenStore('a').get()]).toMatchObject(['', [], { text: '' }, ['']]);
});

test('the beginning of a text that another device has finished and sent goes', async () => {
  box.write('Buy milk and');
  await sync.syncDraft('a');
  // That device has not emptied it yet.
  server = { text: 'Buy milk and eggs', at: 9e9 };
  // The callback accepts only the longer text, which the server holds. The box has just its
  // beginning, yet it is emptied, and the empty text is pushed.
  await box.dropSent((text) => text === 'Buy milk and eggs');
  expect([box.text(), beside(), pushes().at(-1)]).toEqual(['', [], '']);
});

test('a draft that another device has sent is gone once a list shows that the user wrote there', async () => {
  const { cacheTargets } = await import('~/core/sessions/cachedLists');
  const { markViewed } = await import('~/core/sessions/seen/marks');
  const { startDraftChecks } = await import('./draftChecks');
  const { targetsList } = await import('~/core/sessions/reads/listAnswers');
  const { parse } = await import('valibot');
  const asked = () => core.sent.filter(({ method, path }) => method === 'GET' && path.startsWith('/draft')).length;
  const list = (you_at: number) => cacheTargets(parse(targetsList, { sessions: [{ session: 'a', you_at }] }));
  server = { text: 'At six', at: 900 };
  await sync.syncDraft('a');
  // Views are marked in milliseconds and lists count in seconds, so this is 1000. The entry at 999
  // is not newer and asks nothing; the one at 1001 does. Its repetition is skipped because
  // `checkedUntil` already holds 1001, which leaves one request in all.
  markViewed('a', 1_000_000);
  const stop = startDraftChecks();
  const before = asked();
  list(999);
  expect(asked()).toBe(before);
  server = { text: '', at: 1_001 };
  list(1_001);
  list(1_001);
  await expect.poll(() => drafts.hasDraft('a')).toBe(false);
  expect(asked()).toBe(before + 1);
  stop();
});

test('a device that empties its own draft late takes no words from another one', async () => {
  server = { text: 'At six', at: 900 };
  box.write('At ten');
  // The text that was sent is the server's, not the one in the box, so 'At ten' stays and is
  // pushed in its place.
  await box.dropSent((text) => text === 'At six');
  expect(pushes()).toEqual(['At ten']);
  server = { text: '', at: 901 };
  await sync.syncDraft('a');
  expect([box.text(), server]).toMatchObject(['At ten', { text: 'At ten' }]);
});

test('a window that brings the draft to the server leaves the stored words to the one that types them', async () => {
  box.write('At six');
  const { mock } = vi.mocked(localStorage.setItem);
  // Calls up to here include the typing itself, which may store the draft. Only those made by the
  // sync are examined.
  const before = mock.calls.length;
  await sync.syncDraft('a');
  expect(pushes()).toEqual(['At six']);
  expect(mock.calls.slice(before).map(([key]) => key)).not.toContain('mivora.chat.draft.a');
});

test('a changed message keeps its words and its agent until the user chooses another one', () => {
  const mine = { id: 'm1', text: 'At five', branch: 'before' } as const;
  box.setTarget(mine);
  box.write('At six');
  box.setTarget({ ...mine, agent: 'codex' });
  box.show();
  // `mine` has no `agent` key, which leaves the chosen agent alone. The later call passes the key
  // with the value undefined, and that clears it.
  box.setTarget(mine);
  expect([box.text(), box.target()?.agent]).toEqual(['At six', 'codex']);
  box.setTarget({ ...mine, agent: undefined });
  expect([box.text(), box.target()?.agent]).toEqual(['At six', undefined]);
});

test('files and words go to what they were begun for', () => {
  const mine = { id: 'm1', text: 'At five', edit: true };
  box.write('New');
  box.setTarget(mine);
  // The second argument names the words that the file was begun for, so it joins 'New' although
  // the box now shows the edit. Without it, a file joins what the box shows.
  box.attach(['/new.png'], '');
  box.attach(['/edit.png']);
  expect([box.text(), drafts.readDraft('a').text]).toEqual([
    'At five\n\nShared file: /edit.png',
    'New\n\nShared file: /new.png',
  ]);
  const id = box.id();
  box.show();
  // The edit is no longer in the box, but its id still reaches it among the waiting words.
  box.change(id, ({ words, files }) => ({ words: `${words} sharp`, files }));
  expect(beside()).toEqual(['At five sharp\n\nShared file: /edit.png']);
});

test('a file that is taken off a draft goes from the server’s copy at once', async () => {
  box.attach(['/quay.png']);
  await expect.poll(pushes).toEqual(['Shared file: /quay.png']);
  box.detach('/quay.png');
  await expect.poll(pushes).toEqual(['Shared file: /quay.png', '']);
});

test('a list is sorted by the newer draft; one that was emptied here hides an older one', () => {
  drafts.draftStore('a').set({ id: '', text: '', at: 100 });
  drafts.draftStore('b').set({ id: '', text: 'x', at: 100 });
  // An emptied draft of time 100 hides the server's of 50, but not one of 150. A draft with text
  // gives its own 100 over 50.
  expect([drafts.draftTime('a', 50), drafts.draftTime('a', 150), drafts.draftTime('b', 50)]).toEqual([
    undefined,
    150,
    100,
  ]);
  expect([drafts.draftTime('c'), drafts.readDraft('odd')]).toEqual([undefined, { id: '', text: '', at: 12 }]);
});

test('references in a text resolve to their conversations', () => {
  box.write('compare \n', ['/a.png']);
  box.refer('[Plan]  of\nspring', 's1', 'https://home.test');
  // A label is cut to 79 characters and an ellipsis. Brackets are removed and white space is
  // collapsed, as '[Plan]  of\nspring' shows, because brackets delimit the reference in the text.
  const long = refs.refTo('x'.repeat(100), 's2');
  const { words: text, files } = box.content();
  expect([text, files]).toEqual(['compare @[Plan of spring] ', ['/a.png']]);
  // 'constructor' must not resolve, though plain objects inherit a property of that name.
  expect(refs.refsInText(`${text}${long} @[constructor] @[unknown]`)).toEqual({
    'Plan of spring': 's1',
    [`${'x'.repeat(79)}…`]: 's2',
  });
  expect([refs.refsInText('@[unknown]'), refs.refTo('[]', 's3')]).toEqual([undefined, '@[Untitled]']);
  // Two conversations with one title get different labels, while a repeated one gets its first
  // label again.
  const namesakes = ['s4', 's5', 's4'].map((session) => refs.refTo('Boats', session));
  expect(refs.refsInText(namesakes.join())).toEqual({ Boats: 's4', 'Boats (2)': 's5' });

  for (let at = 0; at < 199; at += 1) {
    // Old references are forgotten as new ones come. Renewing this one just before the last keeps
    // it, while the long one, made later but not renewed, is dropped.
    if (at === 198) refs.refTo('Plan of spring', 's1');
    refs.refTo(`t${at}`, 's');
  }
  expect(refs.refsInText(text)).toBeDefined();
  expect(refs.refsInText(long)).toBeUndefined();
});

test('spoken phrases are remembered as unsent for as long as the draft holds them as words of their own', () => {
  const unsent = () => drafts.readDraft('a').unsent;
  box.write('No, call 東京タワー');
  // 'Tokyo' is not in the text and a comma has no letter or digit, so both go. Afterwards 'No' is
  // merely a part of 'Nothing', which doesn't count, and the field becomes undefined rather than
  // an empty list.
  box.noteUnsent(['No', 'Tokyo', ',', '東京']);
  expect(unsent()).toEqual(['No', '東京']);
  box.write('Nothing is to be deleted, only');
  expect(unsent()).toBeUndefined();
});

// The time tells the two cases apart: an empty draft with a time was emptied elsewhere, so the
// words go. With 0 the server has none, so they wait beside the box together with their target.
test.each([
  ['sent elsewhere', 900, []],
  ['lost by the server', 0, [{ text: 'At six', replyTo: { id: 'm' } }]],
])('a reply that was %s takes along what it answers, so the next words answer nothing', async (_, at, expected) => {
  box.write('At six');
  box.setTarget({ id: 'm', text: 'When?' });
  await sync.syncDraft('a');
  server = { text: '', at };
  await sync.syncDraft('a');
  expect([box.text(), box.target(), waiting()]).toMatchObject(['', null, expected]);
});
