/*
 * Runs the phone chat code from request to answer, with a played companion on one side and a
 * server stub on the other. `start` sets up both and returns helpers bound to one chat. A test
 * then asks through `apiRequest`, `fetchTargets` or `openThreadStream`, and checks what comes back
 * as well as which calls the companion took. `companion.answers` can be replaced midway, so that
 * the next call fails, hangs or brings new data. `took` empties its record, so its result covers
 * the calls since it was last asked for the same method.
 */
import * as v from 'valibot';
import { expect, test, vi } from 'vitest';
import { home, pairedWithBoth, startCore } from '~/core/net/testCore';
import { playCompanion, ready } from '~/core/phone/testCompanion';
import { targetsList } from '~/core/sessions/reads/listAnswers';

/**
 * The `ü` takes two bytes in UTF-8, so the session id survives the round trip only if the room is
 * encoded as bytes before base64.
 */
const room = '!garten-ü:phone.test';
const chat = { room_id: room, name: 'Ada', network: 'whatsapp', portal_id: '49151', is_direct: true, phone: '+49151' };
/**
 * The cursor differs from the event id, so a request that sends the id in place of the cursor is
 * noticed. `more` is spread last and can override any field. The time is in milliseconds: 7_900
 * becomes `at: 7`, rounded down.
 */
const said = (event_id: string, body: string, more: object = {}) => ({
  event_id,
  cursor: `c-${event_id}`,
  msgtype: 'm.text',
  body,
  ts: 7_900,
  own: false,
  sender: 'ada',
  sender_name: 'Ada',
  ...more,
});

/**
 * `telegram` is bridged but is not one of the networks that the user's server may know, so its
 * chats get rows in the list but no local id.
 */
const status = { network: 'meta', user_id: 'me', networks: [{ id: 'whatsapp' }, { id: 'telegram' }], logins: [] };

/** A phone with a companion, and a server that knows nothing of its chats. */
async function start(answers: Record<string, unknown> = {}) {
  // Newest first, as the companion lists them. `phoneRoomLog` reverses this, so the logs below
  // start with `a`.
  const messages = [said('b', 'And you?'), said('a', 'Hello')];
  const companion = playCompanion({
    state: ready,
    status,
    chats: { chats: [chat] },
    messages: { messages, next_before: 'x' },
    ...Object.fromEntries(['send', 'sendMedia', 'react', 'read', 'startEvents'].map((method) => [method, {}])),
    ...answers,
  });
  // The server's own list is empty, so the rows that the tests see come from the companion or the
  // cache.
  const core = await startCore(pairedWithBoth(), ({ path }) => (path === '/targets' ? { sessions: [] } : 404));
  const { apiRequest } = await import('~/core/net/request');
  const { phoneSessionId } = await import('./roomIds');
  const session = phoneSessionId(room);
  const post = (path: string, body: object) => apiRequest('POST', path, { session, ...body });
  return { ...core, companion, session, apiRequest, post };
}

test('the phone’s chats appear in the session list', async () => {
  const login = (id: string, remote_name: string, email = '') => ({ id, network: 'whatsapp', remote_name, email });
  // Two logins share the name `Me`, so the first is labelled by its email, while `Work` is unique
  // and keeps its name.
  const logins = [login('1', 'Me', 'a@b.test'), login('2', 'Me'), login('3', 'Work')];
  const last_message = { ts: 7_900, own: true };
  // The second chat finds login 3 by id alone, although that login is on another network. The
  // third names no receiver, and with three logins on its network none can be chosen, so it has no
  // account. The space in its `portal_id` also keeps it from getting a local id.
  const chats = [
    { ...chat, receiver: '1', last_message, unread: 2 },
    { ...chat, room_id: 'b', network: 'telegram', name: '', is_direct: false, receiver: '3' },
    { ...chat, room_id: 'c', portal_id: 'a b' },
  ];
  const { session, companion } = await start({ status: { ...status, logins }, chats: { chats } });
  const { fetchTargets } = await import('~/core/sessions/sessions');
  const { localChatsByNetwork } = await import('./localChats');
  const { findLocalChatId } = await import('./chatList');
  const { phoneRoomOf } = await import('./roomIds');
  expect(phoneRoomOf(session)).toBe(room);
  // This has to run before the list is fetched: with no chats stored yet, the lookup must load
  // them itself.
  expect(await findLocalChatId(session)).toBe('local:whatsapp:49151');
  const sessions = await fetchTargets();
  expect(sessions).toMatchObject([
    {
      session,
      server: { base: 'phone:bridges', name: 'Local · a@b.test' },
      title: 'Ada',
      at: 7,
      last_from_you: true,
      network: { id: 'phone.whatsapp', name: 'WhatsApp', account: { id: '1', name: 'a@b.test' } },
      marked_unread: true,
      read_receipts: 'open',
      phone: '+49151',
    },
    { title: 'Local', server: { name: 'Local · Work' }, marked_unread: false },
    { title: 'Ada', server: { name: 'Local' } },
  ]);
  // The number is left out because `is_direct` is false, even though the companion gave one.
  expect(sessions[1]).not.toHaveProperty('phone');
  const account = { id: '1', name: 'a@b.test' };
  // Of the three chats only the first has a local id. Neither `telegram` nor the main network
  // `meta` gets an empty entry: the first is not shared, the second is not among the status's
  // networks and has no chats.
  expect(localChatsByNetwork()).toEqual({
    whatsapp: [{ id: '49151', kind: 'person', name: 'Ada', updated: 7, account }],
  });
  // A failed read gives undefined, not an empty list, and leaves `lastPhoneChats` as it was, so
  // the rows stay.
  companion.answers.chats = () => Promise.reject(new Error('busy'));
  expect(await fetchTargets()).toEqual(sessions);
});

test('a companion that hangs holds up no list, and is never asked twice at once', async () => {
  let answer = (_: object) => {};
  // Each call stores its own resolver in `answer`, so the test can settle the latest hanging call
  // when it chooses.
  const hang = () => new Promise((resolve) => (answer = resolve));
  const { companion } = await start({ chats: hang });
  const { fetchTargets } = await import('~/core/sessions/sessions');
  const { cacheTargets } = await import('~/core/sessions/cachedLists');
  const changed = vi.fn();
  vi.stubGlobal('dispatchEvent', ({ type }: Event) => changed(type));
  vi.useFakeTimers();
  const read = async () => {
    // Not awaited here: the list waits on the faked clock, which moves only further down, so
    // awaiting it first would never finish.
    const list = fetchTargets();
    // The code of the phone's chats loads on first use, in real time.
    await vi.dynamicImportSettled();
    await vi.advanceTimersByTimeAsync(3_000);
    return list;
  };
  const titles = async () => (await read()).map(({ title }) => title);
  await read();
  cacheTargets(v.parse(targetsList, { sessions: [{ session: 'phone.a', title: 'Saved' }] }));
  // The elements are evaluated in order, so the calls are counted after the read. Two reads made
  // one call, because the first is still hanging.
  expect([await titles(), companion.took('chats').length]).toEqual([['Saved'], 1]);

  // Set before the hanging call is released. That call gets an answer without any chats, so the
  // row for `Ada` can only come from a later call.
  companion.answers.chats = { chats: [chat] };
  answer({});
  await vi.advanceTimersByTimeAsync(0);
  expect(changed).toHaveBeenCalledWith('mivora:phone-bridges');
  companion.answers.chats = hang;
  // The two calls are the one that brought `Ada` and the one that hangs now. The second read adds
  // none and shows the last known rows.
  expect([await titles(), await titles(), companion.took('chats').length]).toEqual([['Ada'], ['Ada'], 2]);
  vi.useRealTimers();
});

test('a phone chat is read like a thread, page by page', async () => {
  const { session, apiRequest, companion } = await start();
  const log = (more = '') => apiRequest('GET', `/conversation/log?session=${session}&messages=1${more}`);
  expect(await log('&limit=2')).toMatchObject({
    session,
    older: true,
    room: { id: room },
    messages: [
      { id: 'a', role: 'assistant', at: 7, parts: [{ type: 'text', text: 'Hello' }], peer: { name: 'Ada' } },
      { id: 'b' },
    ],
  });
  // Works because the first log recorded the cursor of `a`. An id that was never read has no
  // cursor, so the next request starts from the newest message again.
  await log('&before=a');
  await log('&before=never-seen');
  // The companion can't look a message up, so the reader pages back to it.
  expect(await log('&around=a&limit=1')).toMatchObject({ around: { found: true }, newer: true });
  // Without a limit in the query, 50 is used. The last request needs just one page, since the
  // played companion returns both messages whatever the limit.
  expect(companion.took('messages')).toEqual([
    { room, limit: 2, before: '' },
    { room, limit: 50, before: 'c-a' },
    { room, limit: 50, before: '' },
    { room, limit: 1, before: '' },
  ]);
  companion.answers.messages = () => Promise.reject(new Error('locked'));
  await expect(log()).rejects.toMatchObject({ status: 503, message: 'locked' });
});

test('a voice note keeps its length in milliseconds, a reaction knows whose it is', async () => {
  // There is no `filename`, so the body serves as the file's name and is not repeated as a
  // caption.
  const content = { url: 'mxc://phone.test/v1', body: 'note.ogg', info: { duration: 65_000, mimetype: 'audio/ogg' } };
  // `me` is the status's `user_id`, which is what makes the reaction the user's own.
  const reactions = [{ key: '👍', count: 2, senders: ['ada', 'me'] }];
  const { session, apiRequest } = await start({
    messages: { messages: [said('v', '', { msgtype: 'm.audio', content, reactions, own: true, reply_to: 'a' })] },
  });
  const { messages } = await apiRequest('GET', `/conversation/log?session=${session}`);
  expect(messages).toEqual([
    expect.objectContaining({
      role: 'user',
      parts: [
        {
          type: 'media',
          kind: 'audio',
          url: 'phone-media:v1',
          name: 'note.ogg',
          text: '',
          mimetype: 'audio/ogg',
          duration: 65_000,
        },
      ],
      reactions: [{ key: '👍', count: 2, mine: true, by: [] }],
      reply_to: { id: 'a' },
    }),
  ]);
});

test('words that go with a picture are shown', async () => {
  const picture = (id: string, content: object) =>
    said(id, '', { msgtype: 'm.image', content: { url: 'mxc://phone.test/p', ...content } });
  const { session, apiRequest } = await start({
    messages: {
      messages: [
        picture('b', { body: 'Shall I?', filename: 'pier.png' }),
        picture('a', { body: 'pier.png', filename: 'pier.png' }),
      ],
    },
  });
  const { messages } = await apiRequest('GET', `/conversation/log?session=${session}`);
  const words = (messages as { parts: { type: string; text: string }[] }[]).map(({ parts }) =>
    parts.filter(({ type }) => type === 'text').map(({ text }) => text),
  );
  // The oldest comes first. For `a` the body equals the file name, so it is no caption; for `b`
  // they differ, so the body is shown as text.
  expect(words).toEqual([[], ['Shall I?']]);
});

test('the first file carries the text and the reply reference', async () => {
  const { post, companion, session } = await start();
  const { hasPhoneFile, isPhoneFileRef, phoneFileRefOfFile, phoneFileRefOfPath } = await import(
    '~/core/cache/phoneFiles'
  );
  // The slash and the line break become underscores. References stand one to a line in the text,
  // so a raw line break would cut this one in two.
  const picked = await phoneFileRefOfFile(new File(['hello'], 'a/b\nc.PNG'));
  const shared = phoneFileRefOfPath({ path: '/sdcard/my film.mp4', name: 'my film.mp4' });
  expect(isPhoneFileRef(picked) && picked.endsWith('/a_b_c.PNG')).toBe(true);
  const text = `Look\n\nShared file: ${picked}\nShared file: ${shared}`;
  expect(await post('/reply', { text, reply_to: 'a' })).toMatchObject({ session, submitted: true, queued: false });
  // The picked file is sent as base64 data, the shared one by its path. Caption and reply
  // reference go with the first file only, so neither appears twice in the chat.
  expect(companion.took('sendMedia')).toEqual([
    { room, data: 'aGVsbG8=', mime: 'image/png', name: 'a_b_c.PNG', caption: 'Look', replyTo: 'a' },
    { room, path: '/sdcard/my film.mp4', mime: 'video/mp4', name: 'my film.mp4', caption: '', replyTo: '' },
  ]);
  // Sending removes the stored copy, which is why the same text is refused the second time.
  expect(hasPhoneFile(picked)).toBe(false);
  await expect(post('/reply', { text })).rejects.toMatchObject({ status: 400, message: /no longer on this phone/ });
  // A text from outside must not be able to name a file of the phone.
  const forged = `Shared file: ${shared.replace('sdcard', 'private')}`;
  await expect(post('/reply', { text: forged })).rejects.toMatchObject({ status: 400 });
  companion.answers.state = { ...ready, version: 2 };
  await expect(post('/reply', { text })).rejects.toMatchObject({ status: 400, message: /update the Vidida/ });

  // An error that comes with `queued` counts as accepted for later; an error alone fails the
  // request with the companion's own words.
  companion.answers.send = { error: 'offline', queued: true };
  expect(await post('/reply', { text: 'Later' })).toMatchObject({ queued: true });
  companion.answers.send = { error: 'blocked' };
  await expect(post('/reply', { text: 'Now' })).rejects.toMatchObject({ status: 502, message: 'blocked' });
});

test('read receipts are sent only as the room’s mode allows', async () => {
  const { post, companion, storage } = await start();
  expect(await post('/session/read', { id: 'a', why: 'open' })).toMatchObject({ mode: 'open', own: false, read: 'a' });
  // Without an id only the mode changes and no receipt goes out. `own` turns true because the room
  // now has a mode of its own.
  expect(await post('/session/read', { mode: 'reply' })).toMatchObject({ mode: 'reply', own: true, read: null });
  // In `reply` mode merely opening the chat sends nothing, whereas any other reason, such as
  // `button`, does.
  expect(await post('/session/read', { id: 'b', why: 'open' })).toMatchObject({ read: null });
  expect(await post('/session/read', { id: 'b', why: 'button' })).toMatchObject({ read: 'b' });
  expect(await post('/session/read', { why: 'button' })).toMatchObject({ read: 'b', up_to: 'b' });
  expect(JSON.parse(storage.get('mivora.phoneBridges.readModes') ?? '')).toEqual({ [room]: 'reply' });
  expect(companion.took('read')).toEqual([
    { room, event: 'a' },
    { room, event: 'b' },
    { room, event: 'b' },
  ]);

  await post('/session/react', { id: 'a', key: '' });
  expect(companion.took('read')).toEqual([]);
  await post('/session/react', { id: 'a', key: '👍' });
  // The receipt names the newest message, `b`, not the one reacted to. When the messages can't be
  // listed, it names the one reacted to instead.
  expect(companion.took('read')).toEqual([{ room, event: 'b' }]);
  companion.answers.messages = () => Promise.reject(new Error('locked'));
  await post('/session/react', { id: 'a', key: '👍' });
  expect(companion.took('read')).toEqual([{ room, event: 'a' }]);
  expect(await post('/session/mark', { unread: false })).toMatchObject({ marked_unread: false });
  await expect(post('/session/mark', { top: true })).rejects.toMatchObject({ status: 404 });
});

test('an open phone chat follows what arrives and what changes', async () => {
  const { session, companion } = await start();
  const { openThreadStream } = await import('~/core/net/events');
  const notified: unknown[] = [];
  const reading = new AbortController();
  const onEvent = ({ type, data }: { type: string; data: unknown }) => {
    const { op, message, messages } = data as { op?: string; message?: { id: string }; messages?: unknown[] };
    notified.push([type, op ?? messages?.length, message?.id]);
  };
  // Not awaited yet, as the stream runs until it is aborted.
  const ended = openThreadStream(session, { onEvent }, reading.signal);
  // The subscription starts after the snapshot was sent, so answers changed from here on can't
  // slip into the snapshot.
  await expect.poll(() => companion.took('startEvents')).toHaveLength(1);
  const messages = [
    said('c', 'New'),
    said('b', 'And you?', { reactions: [{ key: '👍', count: 1 }] }),
    said('a', 'Hello'),
  ];
  companion.answers.messages = { messages };
  companion.fire('message', { room_id: 'another' });
  companion.fire('message', { room_id: room });
  await expect.poll(() => notified).toHaveLength(3);
  // `a` is unchanged and is not sent again. Both the catch-up after subscribing and the fired
  // event may read the same messages, but each version is emitted once.
  expect(notified).toEqual([
    ['snapshot', 2, undefined],
    ['message', 'replace', 'b'],
    ['message', 'append', 'c'],
  ]);
  reading.abort();
  await ended;
  expect(companion.listening()).toBe(0);
});

test('an open phone chat misses nothing when many messages arrive at once', async () => {
  const { session, companion } = await start();
  const { openThreadStream } = await import('~/core/net/events');
  const appended: string[] = [];
  const reading = new AbortController();
  const onEvent = ({ type, data }: { type: string; data: unknown }) => {
    if (type === 'message') appended.push((data as { message: { id: string } }).message.id);
  };
  const ended = openThreadStream(session, { onEvent }, reading.signal);
  await expect.poll(() => companion.took('startEvents')).toHaveLength(1);
  const names = Array.from({ length: 120 }, (_, at) => `n${at}`);
  // With pages of 50, the stream reads n119 to n70, then n69 to n20, then the remaining 22, where
  // it meets `b` and `a` and stops.
  const all = [...names.toReversed(), 'b', 'a'].map((id) => said(id, id));
  companion.answers.messages = ({ limit, before }: { limit: number; before: string }) => {
    const from = before ? all.findIndex(({ cursor }) => cursor === before) + 1 : 0;
    return { messages: all.slice(from, from + limit), next_before: from + limit < all.length ? 'x' : undefined };
  };
  companion.fire('message', { room_id: room });
  // `a` and `b` are filtered out because their text differs from the snapshot's, so they arrive as
  // replacements.
  await expect.poll(() => appended.filter((id) => id !== 'a' && id !== 'b')).toEqual(names);
  reading.abort();
  await ended;
});

test('the stream ends while the companion is unavailable, so that it is reopened', async () => {
  const { session } = await start({ messages: () => Promise.reject(new Error('connection refused')) });
  const { openThreadStream } = await import('~/core/net/events');
  const onEvent = vi.fn();
  // The signal is never aborted, so this returns only because the stream ends itself after the
  // error. No snapshot precedes it, as the first read already fails.
  await openThreadStream(session, { onEvent }, new AbortController().signal);
  expect(onEvent.mock.calls).toEqual([[{ type: 'error', data: { error: 'connection refused' } }]]);
});

test('a chat whose messages are unreachable is empty', async () => {
  const { apiRequest, sent } = await start();
  expect(await apiRequest('GET', '/conversation/log?session=local:whatsapp:1')).toMatchObject({ messages: [] });
  // The server is asked for its features but not for the log.
  expect(sent.map(({ to, path }) => to + path)).toEqual([`${home}/features`]);
});
