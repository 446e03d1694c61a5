/*
 * Checks the thread, message and chat lists in a browser: archiving, selecting, searching,
 * filtering, unread marks, several servers, long lists and updates from elsewhere. A test builds
 * its rows with ended, chores or sampleThread, starts a server on them and opens a list. It then
 * works through the page and compares the rows shown with the requests and the state on the
 * server. Lag and failure are arranged on the server by fixed answers, held answers and faults, or
 * in the browser by intercepting requests. Such an arrangement has to be in place before the
 * action it is meant for.
 */
import { expect, test } from 'vitest';
import { nowSeconds } from '~/lib/time';
import { numberedMessages, permission, sampleThread } from '../server/fixtures';
import type { Json } from '../server/http/answers';
import { bridges, sampleBridge } from '../server/subjects/bridges/bridges';
import { lists } from '../server/subjects/lists/lists';
import { go, openPaired, type Page, savedText, say, startServer } from './driver';

/**
 * The given row is spread last, so a caller can override the default, as { live: true } does.
 */
const ended = (title: string, row: Json = {}) => sampleThread(title, [], { live: false, ...row });
/**
 * Each chore is an hour older than the one before it, with Chore 1 the newest, so the numbers
 * follow the order by time.
 */
const chores = (count: number, row: Json = {}) =>
  Array.from({ length: count }, (_, at) => ended(`Chore ${at + 1}`, { at: nowSeconds() - (at + 1) * 3_600, ...row }));

/**
 * The exact title keeps 'Chore 1' from also matching 'Chore 10'.
 */
const row = (page: Page, title: string) => page.locator('.thread-row', { has: page.getByText(title, { exact: true }) });
const titles = (page: Page) => page.locator('.thread-row .title').allTextContents();
const toast = (page: Page) => page.getByTestId('list-toast');

async function swipe(page: Page, title: string, dx: number): Promise<void> {
  // Hovering scrolls the row into view. The position is read after that, because the mouse calls
  // below need coordinates in the window.
  await row(page, title).hover();
  const { y = 0 } = (await row(page, title).boundingBox()) ?? {};
  await page.mouse.move(190, y + 20);
  await page.mouse.down();
  // A negative dx swipes to the left, which archives; a positive one marks as read. The steps
  // create moves in between, and the drift of 2 pixels downwards must not spoil the swipe.
  await page.mouse.move(190 + dx, y + 22, { steps: 4 });
  await page.mouse.up();
}

async function pickInMenu(page: Page, title: string, action: string): Promise<void> {
  await row(page, title).click({ button: 'right' });
  await page.getByRole('dialog').getByText(action, { exact: true }).click();
}

test('a swipe archives although the list lags, can be undone, and is taken back when the server refuses', async () => {
  // This row is archived, but its reminder was due a minute ago. It therefore stands in the list
  // and does not count as archived.
  const due = ended('Due again', { archived: true, remind: { at: nowSeconds() - 60 } });
  const server = await startServer([...chores(6), due]);
  // This fixed answer reports success while the thread's own state stays as it was. The next list
  // from the server still has Chore 4 as not archived, and the page has to keep it hidden all the
  // same.
  server.answers['POST /session/archive'] = { archived: true };
  const page = await openPaired(server, '/threads');
  await row(page, 'Due again').waitFor();
  expect(await page.getByText(/^Archived \(/).count()).toBe(0);

  await swipe(page, 'Chore 4', -150);
  await toast(page).getByText('Undo').waitFor();
  // The wait for the response begins together with the click. Begun after the click, it could miss
  // a quick answer.
  await Promise.all([page.waitForResponse('**/targets'), page.getByTestId('list-refresh').dispatchEvent('click')]);
  await page.getByText('Archived (1)').waitFor();
  expect(await titles(page)).not.toContain('Chore 4');
  delete server.answers['POST /session/archive'];
  await toast(page).getByText('Undo').click();
  await row(page, 'Chore 4').waitFor();

  await swipe(page, 'Due again', -150);
  await row(page, 'Due again').waitFor({ state: 'detached' });
  await toast(page).getByText('Undo').click();
  await row(page, 'Due again').waitFor();

  // Two archivings and two Undos make four requests. Waiting for them keeps the fault set next
  // from hitting one of these instead of the swipe on Chore 5.
  await expect.poll(() => server.seen('/session/archive').length).toBe(4);
  server.faults.push({ path: '/session/archive', times: 1, do: 500, body: { error: 'disk full' } });
  await swipe(page, 'Chore 5', -150);
  await toast(page).getByText('Not archived: disk full').waitFor();
  await row(page, 'Chore 5').waitFor();
  // A swipe ends on a link, so this makes sure that it did not open the thread as a tap would.
  expect(new URL(page.url()).pathname).toBe('/threads');

  // Whoever has left is told in a notice, which goes once the list says it.
  server.faults.push({ path: '/session/archive', times: 1, do: 500, body: { error: 'disk full' } });
  // The refusal is held back until the user has opened another thread, so it arrives where the
  // list and its toast are not on screen.
  const refuse = server.hold('/session/archive');
  await swipe(page, 'Chore 6', -150);
  await row(page, 'Chore 1').click();
  await page.waitForURL(/\/t\//);
  refuse();
  const notice = page.getByTestId('late-news').filter({ hasText: 'Chore 6' });
  await notice.waitFor();
  await page.goBack();
  await toast(page).getByText('disk full').waitFor();
  await notice.waitFor({ state: 'detached' });
});

test('archiving nine rows sends four at a time, goes on after a refusal, and reports it', async () => {
  const threads = chores(9);
  const server = await startServer(threads);
  const page = await openPaired(server, '/threads');
  let open = 0;
  let mostOpen = 0;
  await page.route('**/session/archive', async (route) => {
    open += 1;
    mostOpen = Math.max(mostOpen, open);
    const response = await route.fetch();
    const refused = route.request().postDataJSON()?.session === threads[3]?.row.session;
    // The count goes down before the answer is passed on, because that answer allows the page to
    // send the next request. The other way round, a fifth request could be counted although four
    // is the limit.
    open -= 1;
    // The request has already reached the server through route.fetch. Only the answer for Chore 4,
    // at index 3, is turned into a refusal, which is why the server still records nine requests.
    await route.fulfill({ response, ...(refused && { status: 500, json: { error: 'boom' } }) });
  });
  await pickInMenu(page, 'Chore 1', 'Select');
  await page.getByRole('button', { name: 'Select all' }).click();
  await page.getByRole('button', { name: 'Actions' }).click();
  // Taken before the action, so that the last check can tell a new reading of the list from the
  // earlier ones.
  const listed = server.seen('/targets').length;
  await page.getByRole('dialog').getByText('Archive', { exact: true }).click();

  await toast(page).getByText('Archive: 8 of 9 done. Not archived: boom').waitFor();
  // Undo is still offered after a partial failure, for the eight rows that were archived.
  expect(await toast(page).getByText('Undo').count()).toBe(1);
  expect(server.seen('/session/archive', 'POST')).toHaveLength(9);
  expect(mostOpen).toBeLessThanOrEqual(4);
  await expect.poll(() => server.seen('/targets').length).toBeGreaterThan(listed);
});

test('whoever archives with the keyboard goes on from row to row, and comes back to a row after selecting', async () => {
  const threads = chores(6);
  const server = await startServer(threads);
  const page = await openPaired(server, '/threads');
  const pick = async (action: string) => {
    // Shift+F10 opens the menu of the row that has the focus, so each pick depends on the focus
    // being on the right row.
    await page.keyboard.press('Shift+F10');
    await page
      .getByRole('dialog')
      .locator('button', { hasText: new RegExp(`^${action}$`) })
      .press('Enter');
    // The focus goes back to a row as the dialog closes. Checking or pressing keys earlier would
    // still reach the dialog.
    await page.getByRole('dialog').waitFor({ state: 'detached' });
  };
  const focusIsOn = (title: string) =>
    expect.poll(() => row(page, title).evaluate((link) => link === document.activeElement)).toBe(true);
  // Nothing can have the focus under the boot screen.
  await row(page, 'Chore 2').waitFor();
  await row(page, 'Chore 2').focus();
  for (const next of ['Chore 3', 'Chore 4', 'Chore 5']) {
    await pick('Archive');
    await focusIsOn(next);
  }
  const archived = server.seen('/session/archive').map(({ body }) => body.session);
  // Chores 2, 3 and 4 were archived, one from each round. Each time the focus moved on to the next
  // row, so the menu opened there without a new focus call.
  expect(archived).toEqual(threads.slice(1, 4).map((thread) => thread.row.session));

  await pick('Select');
  await focusIsOn('Chore 5');
  await page.getByRole('button', { name: 'Select all' }).press('Escape');
  await focusIsOn('Chore 5');
});

test('words that hide a ticked row say so, and words without a hit say what was searched', async () => {
  const server = await startServer([ended('Gauge'), ended('Backup')]);
  const page = await openPaired(server, '/threads');
  await pickInMenu(page, 'Gauge', 'Select');
  const box = page.getByPlaceholder('Search threads');
  await box.fill('backup');
  await row(page, 'Backup').waitFor();
  // The selection outlives the search: Gauge is ticked but hidden by the words, so the heading
  // counts it and says that it is not shown.
  await page.getByRole('heading', { name: '1 selected 1 not shown' }).waitFor();

  await box.fill('tide');
  await page.getByText('Nothing found for “tide”.').waitFor();
  await page.getByRole('button', { name: 'Search older ones, too' }).click();
  await page.getByText('Only the last 30 days were searched.').waitFor({ state: 'detached' });
  await page.getByRole('button', { name: 'Show all', exact: true }).click();
  await page.getByRole('heading', { name: '1 selected', exact: true }).waitFor();
});

test('what has rested for a month, or is folded, is found by its draft and its name, or a key offers to look', async () => {
  // 40 days lie outside the 30 days that the server is told to list below. Gauge and Noor can
  // therefore be missing from a plain search, while Chore 1 is listed.
  const at = nowSeconds() - 40 * 86_400;
  const gauge = ended('Gauge', { at, draft_at: at, project: 'ledger' });
  const noor = ended('Noor', { at, harness: 'matrix', network: { id: 'signal', name: 'Signal' } });
  const server = await startServer([gauge, noor, ...chores(1)]);
  server.state(lists).historySeconds = 30 * 86_400;
  const page = await openPaired(server, '/threads');
  await row(page, 'Chore 1').waitFor();
  await page.getByRole('button', { name: 'Show: Active' }).click();
  await page.getByRole('menuitemradio', { name: 'Drafts' }).click();
  // The draft brings Gauge into this view without a search among older threads.
  await expect.poll(() => titles(page)).toEqual(['Gauge']);

  const searchOlder = () => page.getByRole('button', { name: 'Search older ones, too' }).click();
  await page.getByRole('button', { name: 'Remove Drafts' }).click();
  await page.getByRole('button', { name: 'Sort: Smart' }).click();
  await page.getByRole('menuitemradio', { name: 'By project' }).click();
  const box = page.getByPlaceholder('Search threads');
  await box.fill('gauge');
  await searchOlder();
  await row(page, 'Gauge').waitFor();
  await box.fill('');
  // Gauge is loaded by now, so this click folds its group and the row goes. The search after it
  // must find the row inside the folded group, without asking for older threads again.
  await page.getByRole('button', { name: 'ledger 1' }).click();
  await row(page, 'Gauge').waitFor({ state: 'detached' });
  await box.fill('gauge');
  await row(page, 'Gauge').waitFor();

  await go(page, '/messages');
  await page.getByPlaceholder('Search messages').fill('noor');
  await searchOlder();
  await row(page, 'Noor').waitFor();

  await page.getByRole('button', { name: 'Menu' }).click();
  const menu = page.getByRole('navigation', { name: 'Views' });
  await menu.getByRole('button', { name: 'Show Chats' }).click();
  await menu.getByPlaceholder('Search chats').fill('gauge');
  await menu.getByText('Nothing found for “gauge”.').waitFor();
  await searchOlder();
  await menu.getByRole('link', { name: 'Gauge' }).waitFor();
});

test('a selection made over two searches holds every chat of a person, and Undo takes all of it back', async () => {
  const chat = (title: string, network: string, contact: Json) =>
    ended(title, { harness: 'matrix', at: nowSeconds(), contact, network: { id: network, name: network } });
  const noor = { id: 'noor', name: 'Noor' };
  // Both Noor chats carry the same contact, so they share one row. Bob has a contact of his own.
  const chats = [
    chat('Noor A', 'Signal', noor),
    chat('Noor B', 'Telegram', noor),
    chat('Bob', 'Signal', { id: 'bob' }),
  ];
  const server = await startServer(chats);
  const page = await openPaired(server, '/messages');
  const box = page.getByPlaceholder('Search messages');
  // These words fit one of Noor's two chats. Ticking the row must still take the other one as
  // well, which the three muted chats below confirm.
  await box.fill('noor a');
  await pickInMenu(page, 'Noor', 'Select');
  await box.fill('bob');
  await row(page, 'Bob').click();
  await page.getByRole('heading', { name: '2 selected 1 not shown' }).waitFor();
  await page.getByRole('button', { name: 'Actions' }).click();
  await page.getByRole('dialog').getByText('Mute…', { exact: true }).click();
  await page.getByTestId('mute-sheet').getByRole('menuitem').last().click();
  // The toast speaks of 2, as two rows were ticked, while three chats are muted behind them.
  await toast(page).getByText('Mute: done for 2 threads.').waitFor();
  const muted = () => chats.map(({ row }) => Boolean(row.muted));
  expect(muted()).toEqual([true, true, true]);
  await toast(page).getByText('Undo').click();
  await expect.poll(muted).toEqual([false, false, false]);
});

test('tags from a row’s menu are taken back by Undo', async () => {
  const page = await openPaired(await startServer(chores(3)), '/threads');
  await pickInMenu(page, 'Chore 2', 'Tags…');
  await page.getByRole('dialog').getByRole('textbox').fill('sea');
  await page.getByRole('dialog').getByRole('button', { name: 'Save' }).click();
  await row(page, 'Chore 2').getByText('#sea').waitFor();
  await toast(page).getByText('Undo').click();
  await row(page, 'Chore 2').getByText('#sea').waitFor({ state: 'detached' });
});

test('a thread that is deleted elsewhere is selected no more', async () => {
  const threads = chores(3);
  const server = await startServer(threads);
  const page = await openPaired(server, '/threads');
  await pickInMenu(page, 'Chore 1', 'Select');
  await page.getByRole('button', { name: 'Select all' }).click();
  await page.getByRole('heading', { name: '3 selected' }).waitFor();
  // Chores 2 and 3 vanish on the server without any action on the page. The page has to find out
  // by itself within the 61 seconds that its clock is moved on, and drop them from the selection.
  for (const thread of threads.slice(1)) thread.missing = true;
  await page.clock.install();
  await page.clock.runFor(61_000);
  await page.getByRole('heading', { name: '1 selected', exact: true }).waitFor();
});

test('ending many threads asks first while agents are at work in them', async () => {
  const busy = ended('Busy', { live: true });
  const server = await startServer([busy, ended('Idle', { live: true })]);
  busy.setState('working');
  const page = await openPaired(server, '/threads');
  await pickInMenu(page, 'Idle', 'Select');
  await page.getByRole('button', { name: 'Select all' }).click();
  await page.getByRole('button', { name: 'Actions' }).click();
  await page.getByRole('dialog').getByText('Exit & archive').click();
  await page.getByRole('dialog').getByText('Working: 1 agent').waitFor();
  // The entry in the menu may only open the question. Nothing is closed until the second click, in
  // the dialog, confirms it.
  expect(server.seen('/session/close')).toEqual([]);
  await page.getByRole('dialog').getByRole('button', { name: 'Exit & archive' }).click();
  await expect.poll(() => server.seen('/session/close').length).toBe(2);
});

test('an unread row gets its play key once the server turns out not to count, and falls back to a plain replay', async () => {
  const thread = ended('Tides', { marked_unread: true });
  const server = await startServer([thread]);
  const page = await openPaired(server);
  // The states come without any sessions, so the page gets no count of unheard replies from them.
  // Requests with "unheard" in their address fail as well, which leaves the unread mark as the one
  // hint.
  server.answers['GET /sessions/state'] = { sessions: [] };
  await page.route(/unheard/, (route) => route.abort());
  const release = server.hold('/sessions/state');
  await go(page, '/threads');
  await page.getByRole('img', { name: 'New reply' }).waitFor();
  // While the states are held back, the page cannot know whether the server counts. The row
  // already shows as unread but must not offer the key yet.
  expect(await page.getByTestId('unread-play').count()).toBe(0);
  release();

  // The fault hits the first request only, and the fixed answer serves the one after it. The page
  // thus sees replay-unheard refused as unknown and has to try the plain replay.
  server.faults.push({ path: '/speech/ctl', times: 1, do: 400, body: { error: 'Unknown action' } });
  server.answers['POST /speech/ctl'] = {};
  await page.getByTestId('unread-play').click();
  const { session } = thread.row;
  await expect
    .poll(() => server.seen('/speech/ctl').map(({ body }) => body))
    .toEqual([
      { action: 'replay-unheard', session },
      { action: 'replay', session },
    ]);
  await page.locator('[data-testid="unread-play"]:enabled').waitFor();
  // The refused first attempt is an expected step on the way to the replay, so the user must not
  // be told of an error.
  expect(await toast(page).count()).toBe(0);
});

test('a person has one row, which marks all their rooms read and fetches the rest of a long message', async () => {
  // Both rooms have the same contact but different networks, so they form one row. The given row
  // comes last and can override these values.
  const room = (network: string, at: number, row: Json) =>
    sampleThread(
      `Noor on ${network}`,
      numberedMessages(2, () => 'The keys are under the blue pot.'),
      {
        harness: 'matrix',
        live: false,
        contact: { id: 'noor', name: 'Noor' },
        network: { id: network, name: network },
        recap: { text: 'The keys are…', at },
        ...row,
      },
    );
  const older = room('Signal', 1_000, { marked_unread: true });
  const newer = room('Telegram', 2_000, {});
  const server = await startServer([older, newer]);
  server.state(bridges).bridges = [sampleBridge('signal', 'Signal', { ada: 'LOGGED_OUT' })];
  const page = await openPaired(server, '/messages');
  await page.locator('.thread-row.unread', { hasText: 'TelegramSignal' }).waitFor();
  await swipe(page, 'Noor', 150);
  // The unread mark sits on the older room, while the newer one has the latest message. The swipe
  // on the shared row must reach both, so the flag is checked on the server's older room.
  await expect.poll(() => older.row.marked_unread).toBe(false);
  await page.locator('.thread-row:not(.unread)').waitFor();

  // The recap ends in an ellipsis, so the full sentence cannot come from it and must be fetched
  // when "Show more" is pressed.
  await page.getByLabel('Show the latest message').click();
  await page.getByText('Show more').click();
  await page.getByText('The keys are under the blue pot.').waitFor();
  // The later time makes this the latest message of the row. After the refresh it has to replace
  // the longer text that was fetched before.
  newer.row.recap = { text: 'Found them.', at: 3_000 };
  await page.getByTestId('list-refresh').click();
  await page.getByText('Found them.').waitFor();

  await page.getByTestId('bridge-banner-dismiss').click();
  await page.getByTestId('bridge-banner').waitFor({ state: 'detached' });
});

test('a list without rows says so, and a thread whose question comes before its row counts for its project', async () => {
  const server = await startServer([ended('Tides', { project: 'harbour' })]);
  const page = await openPaired(server, '/messages');
  await page.getByText('No messages yet.').waitFor();

  await go(page, '/threads');
  await page.locator('[data-testid="list-refresh"][title="Refresh"]').waitFor();
  await row(page, 'Tides').waitFor();
  const asking = sampleThread('Boats', [], { project: 'harbour' });
  // The question is asked before the thread is added, so the page can learn of it from the states
  // while the list has no row for it yet.
  asking.ask(permission);
  server.add(asking);
  // Saves waiting for the next poll of the states.
  await page.evaluate(() => document.dispatchEvent(new Event('visibilitychange')));
  await page.locator('#project-strip').getByRole('img', { name: '1 need you' }).waitFor();
});

test('an old stored view opens in its space, starts new chats there, and can be saved and chosen again', async () => {
  // The folder has a space and an ampersand, which must be encoded in the link of the new chat.
  // Left as it is, the ampersand would end the cwd parameter after "x ".
  const inProject = { project: 'x', cwd: '/home/ada/x & y', spaces: ['project:x'] };
  const server = await startServer([ended('Inside', inProject), ended('Outside')]);
  server.state(lists).fields = { spaces: [{ id: 'project:x', kind: 'project', name: 'x' }] };
  const page = await openPaired(server);
  // This is the stored form the page has to cope with: one JSON record with the space, a harness
  // and a model. It is written before /chats opens, and the page must take the space from it and
  // show no filter pills.
  await page.evaluate(() =>
    localStorage.setItem('mivora.chat.chatsView', '{"space":"project:x","harness":"matrix","model":"m"}'),
  );
  await go(page, '/chats');
  await expect.poll(() => titles(page)).toEqual(['Inside']);
  expect(await page.getByTestId('filter-pills').count()).toBe(0);
  expect(await page.getByTestId('new-chat').getAttribute('href')).toBe('/new?cwd=%2Fhome%2Fada%2Fx%20%26%20y');

  await page.getByRole('button', { name: 'Views' }).click();
  await page.getByLabel('Name this view').fill('Only x');
  await page.keyboard.press('Enter');
  await page.keyboard.press('Escape');
  // Leaving the space first makes Outside visible, so the later return to a single row proves that
  // the saved view was applied.
  await page.getByRole('button', { name: 'Remove x' }).click();
  await row(page, 'Outside').waitFor();
  await page.getByRole('button', { name: 'Views' }).click();
  await page.getByRole('button', { name: 'Only x', exact: true }).click();
  await expect.poll(() => titles(page)).toEqual(['Inside']);
});

test('choosing one of two servers narrows the list, is stored, and is where a new chat starts', async () => {
  const other = await startServer([ended('Boats')], { name: 'Boathouse', code: 'BOAT5678' });
  const page = await openPaired(await startServer([ended('Tides')]), '/threads', { others: [other] });
  await row(page, 'Tides').waitFor();
  await page.getByTestId('server-strip').getByText('Boathouse').click();
  // The reload shows that the choice of the server was stored. The new chat's link must then name
  // that server by its encoded base address.
  await page.reload();
  await expect.poll(() => titles(page)).toEqual(['Boats']);
  expect(await page.getByTestId('new-chat').getAttribute('href')).toBe(`/new?server=${encodeURIComponent(other.base)}`);
});

test('with two servers, Chats offers the projects of both, and a new chat starts where the chosen one is', async () => {
  const withProjects = async (threads: Record<string, string>, { name, code }: { name: string; code?: string }) => {
    const projects = Object.values(threads);
    // The path begins with the name of the server. A project called ledger exists on both, and the
    // path tells which server a folder belongs to.
    const folder = (project: string) => `/${name}/${project}`;
    const rows = Object.entries(threads).map(([title, project]) =>
      ended(title, { project, cwd: folder(project), spaces: [`project:${project}`] }),
    );
    const server = await startServer(rows, { name, code });
    server.state(lists).fields = {
      places: projects.map((project) => ({ name: project, path: folder(project) })),
      spaces: projects.map((project) => ({ id: `project:${project}`, kind: 'project', name: project })),
    };
    return server;
  };
  const other = await withProjects({ Boats: 'slipway', Bills: 'ledger' }, { name: 'Boathouse', code: 'BOAT5678' });
  const page = await openPaired(
    await withProjects({ Tides: 'harbour', Taxes: 'ledger' }, { name: 'Workbench' }),
    '/chats',
    { others: [other] },
  );
  await row(page, 'Boats').waitFor();
  await page.getByTestId('space-open').click();
  const offered = page.getByRole('dialog').locator('.space-row-name');
  // Two servers with two projects each give three names, because ledger is on both and is offered
  // once. Choosing it must show the rows of both servers.
  await expect.poll(() => offered.allTextContents()).toEqual(['harbour', 'ledger', 'slipway']);
  await offered.getByText('ledger').click();
  await expect.poll(async () => (await titles(page)).sort()).toEqual(['Bills', 'Taxes']);
  // A second click takes ledger out again, so that slipway, which exists on Boathouse alone, is
  // the one project left.
  await offered.getByText('ledger').click();
  await offered.getByText('slipway').click();
  await page.keyboard.press('Escape');
  await expect.poll(() => titles(page)).toEqual(['Boats']);
  await page.getByTestId('space-chips').getByText('slipway', { exact: true }).waitFor();

  await page.getByTestId('new-chat').click();
  await page.getByRole('button', { name: /^Where and which agent: slipway/ }).click();
  await page.getByRole('button', { name: 'Where slipway' }).click();
  const places = page.getByRole('dialog').getByRole('menuitemradio');
  // The wait for ledger ensures that the places are there before harbour is counted, since count()
  // does not wait. Harbour belongs to the other server and must be missing here.
  await places.getByText('ledger').waitFor();
  expect(await places.getByText('harbour').count()).toBe(0);
  await page.keyboard.press('Escape');
  await say(page, 'hi');
  // The request is looked for on the second server, and its cwd is that server's folder: the new
  // chat went where the chosen project lives.
  await expect.poll(() => other.seen('/ask')[0]?.body).toMatchObject({ text: 'hi', cwd: '/Boathouse/slipway' });
});

test('with the server away, a new start shows the saved list under the error', async () => {
  const server = await startServer(chores(2));
  const page = await openPaired(server, '/threads');
  await row(page, 'Chore 1').waitFor();
  // The list is saved a moment after it shows. Only that record has the places of the server.
  await expect.poll(() => savedText(page)).toContain('project_mail');
  // The script runs in the page before the page's own code at the next load, so even the first
  // reading of the list fails. Other requests go on to the real fetch, which has to be kept before
  // it is replaced.
  await page.addInitScript(() => {
    const send = fetch;
    window.fetch = (to, options) =>
      String(to).endsWith('/targets') ? Promise.reject(new TypeError('Failed to fetch')) : send(to, options);
  });
  await page.reload();
  await page.locator('.list-error').waitFor();
  await expect.poll(() => titles(page)).toEqual(['Chore 1', 'Chore 2']);
});

test('a long list renders only the rows near the view, and comes back where it was left', async () => {
  const threads = chores(400, { live: true });
  const server = await startServer(threads);
  const page = await openPaired(server, '/threads');
  await page.setViewportSize({ width: 844, height: 390 });
  await row(page, 'Chore 1').waitFor();
  await page.evaluate(() => window.scrollTo(0, document.body.scrollHeight));
  await row(page, 'Chore 400').waitFor();
  // Row 400 is on screen at this point, so the small number of titles means that the rows far
  // above are not rendered.
  expect((await titles(page)).length).toBeLessThan(50);

  await page.evaluate(() => window.scrollTo(0, 2_000));
  await row(page, 'Chore 37').click();
  await page.getByRole('textbox').waitFor();
  // Threads that begin to work stand above all others.
  const sessions = threads.slice(-7).map(({ row: { session, title } }) => ({ session, title, state: 'working' }));
  server.answers['GET /sessions/state'] = { sessions };
  await page.waitForResponse('**/sessions/state');
  await page.goBack();
  // Chore 1 must not be rendered, so the list did not come back at its top. Chore 37 then has to
  // lie inside the window, which is 390 pixels high; a missing row has no y and fails that test.
  await row(page, 'Chore 1').waitFor({ state: 'detached' });
  await expect.poll(async () => (await row(page, 'Chore 37').boundingBox())?.y).toSatisfy((y) => y > 0 && y < 390);
});

test('with larger text, a long list comes back at the same rows after a reload', async () => {
  const page = await openPaired(await startServer(chores(400, { live: true })), '/threads');
  await page.evaluate(() => localStorage.setItem('mivora.chat.textSize2', 'huge'));
  await page.reload();
  await row(page, 'Chore 1').waitFor();
  await page.evaluate(() => window.scrollTo(0, 20_000));
  await page.waitForTimeout(600);
  // Reads the number of the row at a fixed point of the window. Where no row is there yet, the
  // result is NaN, which fails the comparison after the reload and lets the poll go on.
  const first = () =>
    page.evaluate(() =>
      Number(
        document
          .elementFromPoint(190, 400)
          ?.closest('.thread-row')
          ?.textContent?.match(/Chore (\d+)/)?.[1],
      ),
    );
  const before = await first();
  await page.reload();
  // A difference of one row is allowed, as the fixed point may fall near the border of two rows.
  await expect.poll(first).toSatisfy((now) => Math.abs(now - before) <= 1);
});

test('a chat that somebody begins while the list is open appears within 70 s, though the clock was set back', async () => {
  const server = await startServer(chores(1));
  const page = await openPaired(server);
  await page.clock.install();
  await go(page, '/chats');
  await row(page, 'Chore 1').waitFor();
  // The page's clock now runs an hour behind, while nowSeconds() below still uses the clock of the
  // test. The new chat is therefore dated an hour ahead of the page, and must appear all the same.
  await page.clock.setSystemTime(Date.now() - 3_600_000);
  server.add(ended('Ada', { harness: 'matrix', network: { id: 'signal', name: 'Signal' }, at: nowSeconds() }));
  await page.clock.runFor(70_000);
  await row(page, 'Ada').waitFor();
});

test('a chat that begins on another device appears within seconds, also if the server’s list is behind', async () => {
  const threads = chores(1);
  const server = await startServer(threads);
  const page = await openPaired(server);
  await page.clock.install();
  await go(page, '/chats');
  await row(page, 'Chore 1').waitFor();
  // The list is fixed to the rows from before, so a thread added now is missing from it while
  // other answers can already know it.
  server.answers['GET /targets'] = { sessions: threads.map((thread) => thread.row) };
  const readsBefore = server.seen('/targets').length;
  server.add(sampleThread('Tides'));
  await page.clock.runFor(8_000);
  // The page has read the list again, and got the old rows. Once the fixed answer is gone, it has
  // to try once more by itself to find Tides.
  await expect.poll(() => server.seen('/targets').length).toBeGreaterThan(readsBefore);
  delete server.answers['GET /targets'];
  await page.clock.runFor(12_000);
  await row(page, 'Tides').waitFor({ timeout: 5_000 });
});

test('two windows show different lists, also after a reload', async () => {
  const ada = ended('Ada', { harness: 'matrix', network: { id: 'signal', name: 'Signal' }, at: nowSeconds() });
  const page = await openPaired(await startServer([...chores(1), ada]), '/chats');
  // A page of the same context shares localStorage with the first. A choice kept there alone would
  // be overwritten by the other window and would come back wrong after the reload.
  const other = await page.context().newPage();
  await other.goto(page.url());
  const choose = async (window: Page, kind: string, shown: string) => {
    await window.getByRole('button', { name: kind, exact: true }).click();
    await expect.poll(() => titles(window)).toEqual([shown]);
  };
  await choose(page, 'Agents', 'Chore 1');
  await choose(other, 'People', 'Ada');
  // Checked after the other window has chosen People, so that its choice could have had an effect
  // on this one.
  expect(await titles(page)).toEqual(['Chore 1']);
  await page.reload();
  await expect.poll(() => titles(page)).toEqual(['Chore 1']);
});
