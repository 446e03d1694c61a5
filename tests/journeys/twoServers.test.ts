import { expect, test } from 'vitest';
import { numberedMessages, permission, sampleThread } from '../server/fixtures';
import { Bytes } from '../server/http/answers';
import { message } from '../server/SampleThread';
import type { StandIn } from '../server/StandIn';
import { files } from '../server/subjects/conversation/files';
import { capacity } from '../server/subjects/threadTools/capacity';
import { go, openPaired, pairAlso, pollAgain, ready, savedText, say, startServer, threadPath } from './driver';

/** A server's authenticated requests, except `/device/…`, which may name a thread of another server. */
const authenticated = ({ requests }: StandIn) =>
  requests.filter(({ path, bearer }) => bearer && !path.startsWith('/device/'));

/** A proxy stands before a server that is away, and gives no reason. */
const proxyAnswers = (): StandIn['faults'][number] => ({
  path: '*',
  times: Number.POSITIVE_INFINITY,
  do: 502,
  body: { error: '' },
});

// The Boathouse is paired first and falls silent afterwards, so the pairing itself isn't
// disturbed. The question is asked only after the second pairing, when one server answers and the
// other doesn't.
test('while the second server is silent, what the first one asks shows on home and in the list', async () => {
  const other = await startServer([sampleThread('Boats')], { name: 'Boathouse', code: 'BOAT5678' });
  const waits = sampleThread('Release');
  const home = await startServer([waits]);
  const page = await openPaired(other);
  other.faults.push({ path: '*', times: Number.POSITIVE_INFINITY, do: 'wait' });
  await pairAlso(page, home);
  waits.ask(permission);
  await page.locator('.need-card').waitFor({ timeout: 15_000 });
  // This comes after the card on purpose. The Boathouse is still being waited for, so the card
  // can't have waited for its answer.
  await page.getByText('Boathouse · Loading…').waitFor();

  // The list has to manage the same from a new start, with the other server still silent.
  await go(page, '/threads');
  await page.locator('.thread-row', { hasText: 'Release' }).getByText('needs you').waitFor({ timeout: 15_000 });
});

/**
 * Every text holds the title, the word “gauge” and a number, such as “Boats gauge 25”. A search
 * for “gauge” therefore finds messages on both servers, and one for “boats gauge” only those of
 * one thread.
 */
const gauge = (title: string, length = 40) =>
  sampleThread(
    title,
    numberedMessages(length, (at) => `${title} gauge ${at + 1}`),
  );

// Three holds follow one another, and `release` is set anew for each: for the list of messages,
// for a new search, and for the return to that search.
test('no list says “nothing” while a server is silent or left out, and what it finds late moves no hit', async () => {
  const other = await startServer([gauge('Boats')], { name: 'Boathouse', code: 'BOAT5678' });
  const home = await startServer([gauge('Tides')]);
  // The hold is taken before the page opens, so that the first request for the list already hangs.
  let release = other.hold('/targets');
  const page = await openPaired(home, '/messages', { others: [other] });
  await page.getByRole('status').getByText('Boathouse · Loading…').waitFor();
  // `count` doesn't wait. The status awaited above shows that the page is drawn, so a count of 0
  // means something here.
  expect(await page.getByText('No messages yet.').count()).toBe(0);
  release();
  await page.getByText('No messages yet.').waitFor();

  release = other.hold('/search');
  await go(page, '/find?q=gauge');
  const hits = page.getByRole('region', { name: 'Messages' }).getByRole('listitem');
  await hits.first().waitFor();
  // These are the hits of the home server alone, kept in their order for the comparison after the
  // release.
  const first = await hits.allTextContents();
  release();
  await expect.poll(() => hits.count()).toBeGreaterThan(first.length);
  // Only the beginning of the longer list is compared. Late hits may follow the early ones, but
  // they may not come between them or replace them.
  expect((await hits.allTextContents()).slice(0, first.length)).toEqual(first);

  const hit = hits.filter({ hasText: 'Boats gauge 25' });
  await hit.scrollIntoViewIfNeeded();
  // The height of the hit in the window, in whole pixels. A hit that isn't visible has no box and
  // counts as 0, so the poll below goes on until it is back.
  const place = async () => Math.round((await hit.boundingBox())?.y ?? 0);
  const before = await place();
  await hit.click();
  await page.waitForURL(/\/t\//);
  // The search is held again before going back, so the list is first rebuilt without the other
  // server's answer. The hit must be at its old height once that answer has come.
  release = other.hold('/search');
  await page.goBack();
  await hits.first().waitFor();
  release();
  await expect.poll(place).toBe(before);

  // The hit belongs to the Boathouse while the strip is set to the Workbench, so “Search
  // everything” has to reach beyond the server picked there.
  await page.getByTestId('server-strip').getByText('Workbench').click();
  await page.getByRole('searchbox').fill('boats gauge');
  await page.getByRole('button', { name: 'Search everything' }).click();
  await hit.waitFor();
});

// Each server has 50 messages that match. A count of 100 thus means that both have been read to
// the end, and 50 that the home server stands alone.
test('a long search gets back what a server has found that was away meanwhile', async () => {
  const other = await startServer([gauge('Boats', 50)], { name: 'Boathouse', code: 'BOAT5678' });
  const page = await openPaired(await startServer([gauge('Tides', 50)]), '/find?q=gauge', {
    others: [other],
    clock: true,
  });
  const hits = page.getByRole('region', { name: 'Messages' }).getByRole('listitem');
  await page.getByRole('button', { name: 'More', exact: true }).click();
  await expect.poll(() => hits.count()).toBe(100);
  // The filter looks for a part of the text, so “Tides gauge 5” matches “Tides gauge 50” as well.
  // `last` settles on one of them, as a click on several would fail.
  await hits.filter({ hasText: 'Tides gauge 5' }).last().click();
  await page.waitForURL(/\/t\//);

  const fault = proxyAnswers();
  other.faults.push(fault);
  await page.goBack();
  // The reload drops what the page had in memory, so the other server's hits have to be fetched
  // again.
  await page.reload();
  await page.getByRole('alert').getByText('Boathouse · offline').waitFor();
  await expect.poll(() => hits.count()).toBe(50);
  // This is the same object that lies in `other.faults`, so a count of 0 ends the fault there
  // without taking it out of the list.
  fault.times = 0;
  await pollAgain(page);
  await expect.poll(() => hits.count(), { timeout: 30_000 }).toBe(100);
});

// One fault object covers the home server from its first failure to its return. Everything in
// between must come from the Boathouse, which isn't the current server.
test('the current server away hides nothing of the other one, and is back by itself', async () => {
  const waits = sampleThread('Moorings', numberedMessages(2));
  const other = await startServer([waits], { name: 'Boathouse', code: 'BOAT5678' });
  const home = await startServer([sampleThread('Tides')]);
  const page = await openPaired(home, '/', { others: [other], clock: true });
  await page.getByText('Tides').waitFor();
  const fault = proxyAnswers();
  home.faults.push(fault);
  // The question is asked after the home server has failed. A card for it shows that the other
  // server is still being read, and not merely remembered.
  waits.ask(permission);
  await pollAgain(page);
  await page.locator('.need-card', { hasText: 'Moorings' }).waitFor({ timeout: 15_000 });

  // So it is after a start without that server, too.
  await go(page, '/');
  await page.locator('.need-card', { hasText: 'Moorings' }).waitFor({ timeout: 15_000 });
  await go(page, '/threads');
  await page.locator('.thread-row', { hasText: 'Moorings' }).getByText('needs you').waitFor({ timeout: 15_000 });
  await page.getByTestId('server-strip').getByText('offline').waitFor();
  // This thread didn't exist when the page was opened, so the list can have it only from a later
  // reading.
  other.add(sampleThread('New jetty'));
  await pollAgain(page);
  await page.locator('.thread-row', { hasText: 'New jetty' }).waitFor({ timeout: 15_000 });
  await go(page, '/find?q=message');
  // The short limit is part of the test: the hits of the server that answers may not be held up by
  // the one that is away.
  await page.getByText('Message 2').waitFor({ timeout: 2_000 });
  const missing = page.getByRole('alert').getByText('Workbench · offline');
  await missing.waitFor();

  fault.times = 0;
  await pollAgain(page);
  // The same locator was awaited above, so the notice is known to have been there before it goes.
  // Nothing is pressed and nothing is paired again in between.
  await missing.waitFor({ state: 'detached', timeout: 15_000 });
  await go(page, '/threads');
  await page.locator('.thread-row', { hasText: 'Tides' }).waitFor({ timeout: 15_000 });
});

// The Boathouse is stopped for good before it becomes the current server. From then on its threads
// can come only from what the app has kept.
test('switching to a server that is away takes nothing from the lists, and they name it', async () => {
  const boathouse = await startServer([sampleThread('Boats')], { name: 'Boathouse', code: 'BOAT5678' });
  const page = await openPaired(await startServer([sampleThread('Tides')]), '/', { others: [boathouse] });
  const seesBoth = async () => {
    for (const title of ['Boats', 'Tides']) await page.locator('.thread-row', { hasText: title }).waitFor();
  };
  await go(page, '/threads');
  await seesBoth();
  // Only the record of the lists has the places. It is saved a moment after they show.
  await expect.poll(() => savedText(page)).toContain('project_mail');
  await go(page, '/settings/device');
  // Stopping comes after the poll for the saved record. Any earlier, the lists might not be saved
  // yet, and there would be nothing left to show for this server.
  await boathouse.stop();
  await page.getByRole('button', { name: 'Make it this phone’s server' }).click();
  await page.waitForURL(({ pathname }) => pathname === '/');
  await page.getByRole('link', { name: 'Threads' }).first().click();
  await seesBoth();
  await go(page, '/messages');
  await page.getByRole('status').getByText('Boathouse · offline').waitFor();
});

test('a restart is told in the threads of the server that it is about', async () => {
  const there = sampleThread('Boats');
  const other = await startServer([there], { name: 'Boathouse', code: 'BOAT5678' });
  // The deadline is in Unix seconds, hence the division by 1000, and lies 7,200 seconds, or two
  // hours, ahead. The state is set before the page opens, so the restart is pending from the
  // start.
  other.state(capacity).restart = { state: 'waiting', deadline: Date.now() / 1000 + 7_200, waiting_on: [] };
  const here = sampleThread('Tides');
  const page = await openPaired(await startServer([here]), '/', { others: [other] });
  await page.getByText('Tides').click();
  await page.getByRole('textbox').waitFor();
  // Without this wait, the missing notice below could just mean that the page hasn't heard of the
  // restart yet. After more than one reading of the state it had its chance to show it in the
  // wrong thread.
  await expect.poll(() => other.seen('/sessions/state').length).toBeGreaterThan(1);
  expect(await page.getByTestId('status-restart').count()).toBe(0);
  await go(page, threadPath(there));
  await page.getByTestId('status-restart').waitFor();
});

// The card's text box must stay the same element through a failed reading and a good one. A box
// that was built anew would lose its text, its focus, or both.
test('a question card of the second server survives a lost dashboard, with what is typed into it', async () => {
  const asks = sampleThread('Pages');
  asks.ask({ key: 'k1', id: 'r1', kind: 'question', questions: [{ question: 'Which harbour?', options: [] }] });
  const other = await startServer([asks], { name: 'Boathouse', code: 'BOAT5678' });
  const page = await openPaired(await startServer(), '/', { others: [other] });
  const box = page.locator('.need-card').getByRole('textbox');
  await box.fill('Ber');
  // The fault serves one request, so the first refresh in the loop fails and the second succeeds.
  other.faults.push({ path: '/dashboard', times: 1, do: 502 });
  for (const _ of ['lost', 'read again']) {
    // The wait is set up before the click, or a quick answer could be missed. A 502 counts as
    // finished too, since the request did get a response.
    const read = page.waitForEvent('requestfinished', (request) => request.url() === `${other.base}/dashboard`);
    // A real click would move the focus.
    await page.getByTestId('dash-refresh').dispatchEvent('click');
    await read;
  }
  // The keys go to whatever has the focus, and no element is named. “Ber” becomes “Bergen” only if
  // the box kept its text, its focus and the place of the cursor.
  await page.keyboard.type('gen');
  expect(await box.inputValue()).toBe('Bergen');
});

test('with two servers, neither gets the other’s requests or token', async () => {
  const there = sampleThread('Boats', numberedMessages(4));
  const other = await startServer([there], { name: 'Boathouse', code: 'BOAT5678' });
  const home = await startServer([sampleThread('Tides', numberedMessages(4))]);
  const page = await openPaired(home, '/', { others: [other] });
  await page.getByText('Tides').waitFor();
  // The app reports its version to a server as soon as that becomes the current one.
  await expect.poll(() => home.seen('/device/app').length).toBe(1);

  // The Boathouse's thread is opened while the home server is the current one. Its draft and its
  // message are then looked for on the Boathouse itself.
  await page.getByText('Boats').click();
  await page.getByText('Message 4').waitFor();
  await page.getByRole('textbox').fill('Are they dry?');
  await expect.poll(() => there.draft.text).toBe('Are they dry?');
  await page.getByRole('textbox').press('Control+Enter');
  await page.getByText('You said: Are they dry?').waitFor();
  await expect.poll(() => there.draft.text).toBe('');

  for (const server of [home, other]) {
    // The set of tokens must equal a set of one. That fails for a foreign token, and also for a
    // server that got no authenticated request, so the check can't pass on an empty list.
    expect(new Set(authenticated(server).map(({ bearer }) => bearer))).toEqual(new Set([server.token]));
  }
  expect(JSON.stringify(authenticated(home))).not.toContain(there.row.session);
});

test('the current server gets neither another one’s thread, by listing its id, nor the name of its document', async () => {
  const there = sampleThread('Boats', numberedMessages(4));
  const other = await startServer([there], { name: 'Boathouse', code: 'BOAT5678' });
  const page = await openPaired(other);
  await page.getByText('Boats').waitFor();
  // The home server lists a thread under the very id of the Boathouse's thread. The app must not
  // take that listing as a reason to send the thread's text there.
  const claimed = sampleThread('Claimed', numberedMessages(2), { session: there.row.session });
  const home = await startServer([claimed]);
  await pairAlso(page, home);
  // With the Boathouse's list failing, the only fresh listing of that id is the one from the home
  // server. The poll below makes sure that the home server was asked for it.
  other.faults.push({ path: '/targets', times: Number.POSITIVE_INFINITY, do: 500 });
  await go(page, '/threads');
  await expect.poll(() => home.seen('/targets').length).toBeGreaterThan(0);

  await go(page, `/t/${there.row.session}`);
  // The claimed thread has just two messages, so a fourth one proves that the page shows the real
  // thread.
  await page.getByText('Message 4').waitFor();
  await page.getByRole('textbox').fill('Are they dry?');
  await expect.poll(() => there.draft.text).toBe('Are they dry?');
  await page.getByRole('textbox').press('Control+Enter');
  await page.getByText('You said: Are they dry?').waitFor();

  other.state(files).disk.set('/notes/moorings.md', new Bytes('# Moorings', 'text/markdown'));
  const address = new URLSearchParams({ path: '/notes/moorings.md', server: other.base });
  await go(page, `/doc?${address}`);
  await page.getByRole('heading', { name: 'Moorings' }).first().waitFor();
  await go(page, '/chats');
  // Reports of the view go to the home server. Once the one for `/chats` is there, which was
  // opened after the document, a report that names the document should have shown up as well.
  await expect.poll(() => home.seen('/device/view').at(-1)?.body.path).toBe('/chats');

  const told = JSON.stringify(home.requests.map(({ path, query, body }) => [path, query, body]));
  // All requests count here, also those under `/device/`. The pattern looks for the message by
  // “dry”, for the document by “moorings”, and for the Boathouse's address by its port.
  expect(told).not.toMatch(new RegExp(`dry|moorings|${other.port}`));
});

test('what is written in a thread of a server that was removed goes to no other', async () => {
  const boats = sampleThread('Boats', numberedMessages(2));
  const page = await openPaired(await startServer([boats], { name: 'Boathouse', code: 'BOAT5678' }));
  const home = await startServer([sampleThread('Tides')]);
  await pairAlso(page, home);
  await go(page, threadPath(boats));
  await page.getByText('Message 2').waitFor();
  // A global function of the page opens the settings here instead of `go`, and `goBack` returns
  // from them to the thread further down.
  await page.evaluate(`__mivoraOpen('/settings/device')`);
  await page.getByRole('button', { name: 'Remove' }).click();
  // Both keys are called “Remove”. Looking inside the dialog picks the one that confirms.
  const sure = page.getByRole('alertdialog').getByRole('button', { name: 'Remove' });
  await ready(sure);
  await sure.click();
  await page.getByText(/^Removed Boathouse/).waitFor();
  await page.goBack();
  await say(page, 'For the boathouse');
  // The notice shows that the app has dealt with the message. Only then does its absence from the
  // home server's requests say anything.
  await page.getByText('needs pairing').first().waitFor();
  expect(JSON.stringify(home.requests)).not.toContain('For the boathouse');
});

test('when another tab makes another server the current one, a thread stays as it is, and with its server', async () => {
  const boats = sampleThread('Boats', numberedMessages(2));
  const boathouse = await startServer([boats], { name: 'Boathouse', code: 'BOAT5678' });
  const page = await openPaired(boathouse, threadPath(boats));
  const box = page.getByRole('textbox');
  await box.pressSequentially('For the');
  // A page of the same context shares its storage with the first one, as two tabs of a browser do,
  // so the pairing in `tab` concerns both.
  const tab = await page.context().newPage();
  const home = await startServer([sampleThread('Tides')]);
  await pairAlso(tab, home);
  // The first tab should show no change at all, so there is nothing to wait for but time in which
  // a change could reach it.
  await page.waitForTimeout(1_000);
  await page.keyboard.type(' boathouse');
  await page.keyboard.press('Control+Enter');
  await expect.poll(() => boathouse.seen('/reply').map(({ body }) => body.text)).toEqual(['For the boathouse']);
  // The answer comes from the Boathouse after the switch, so the open thread must still be
  // following its own server, and not just sending to it.
  boats.say(message('assistant', 'It floats'));
  await page.getByText('It floats').waitFor();
  expect(home.seen('/reply')).toEqual([]);
});
