/*
 * Browser journeys through the new-chat screen: choosing a server, agent, persona, place or
 * person, writing the first message, and what becomes of the words and files when something is
 * refused, slow or interrupted. Most of the risk lies in the time between sending and the answer,
 * so many tests hold or fail `/ask`, change something meanwhile and then let it go. The checks
 * compare the text left in the box with the bodies the server recorded. Tests with two servers
 * also look at which of them was asked, and tests with two tabs share one browser context and so
 * its storage.
 */
import { expect, test } from 'vitest';
import { sampleThread } from '../server/fixtures';
import { samplePicture } from '../server/media';
import type { SampleThread } from '../server/SampleThread';
import type { StandIn } from '../server/StandIn';
import { composer } from '../server/subjects/conversation/composer';
import { files } from '../server/subjects/conversation/files';
import { newChat } from '../server/subjects/conversation/newChat';
import { lists } from '../server/subjects/lists/lists';
import { contacts } from '../server/subjects/people/contacts';
import { go, longPress, openConversation, openPaired, type Page, say, startServer } from './driver';

/**
 * Refused attempts are recorded too, so after one failed `/ask` the body of the retry is at index
 * 1.
 */
const bodies = (server: StandIn, path: string) => server.seen(path, 'POST').map(({ body }) => body);
const boxText = (page: Page) => page.getByRole('textbox').inputValue();
const openChoices = (page: Page) => page.getByRole('button', { name: 'Where and which agent' }).click();
/**
 * The search stays inside the dialog, so a button of the same name on the page behind it is not
 * pressed.
 */
const press = (page: Page, name: string | RegExp) => page.getByRole('dialog').getByRole('button', { name }).click();

/** `home` is the current server. */
async function openWithTwoServers(homeThreads: SampleThread[] = []) {
  // The other server has to run before the page is opened, because it is handed over as an
  // existing pairing. Its own name and code keep the two apart; on screen they are `Boathouse` and
  // `Workbench`.
  const other = await startServer([], { name: 'Boathouse', code: 'BOAT5678' });
  const home = await startServer(homeThreads);
  const page = await openPaired(home, '/', { others: [other] });
  return { home, other, page };
}

test('a new chat starts, answers, and takes the place of the new-chat screen', async () => {
  const server = await startServer();
  const page = await openPaired(server);
  await go(page, '/new');
  // Unlike a thread's composer, this one shows its tools before the user has tapped it.
  await page.getByRole('button', { name: 'Attach images or files' }).waitFor();
  // Only the first attempt fails. The words must come back into the box, from where the key press
  // below sends them again without any retyping.
  server.faults.push({ path: '/ask', times: 1, do: 500 });
  await say(page, 'hi');
  await page.getByRole('alert').waitFor();
  await expect.poll(() => boxText(page)).toBe('hi');

  await page.getByRole('textbox').press('Control+Enter');
  await page.getByText('You said: hi').waitFor();
  expect(bodies(server, '/ask')[1]).toEqual({ text: 'hi', target: 'new', parse: false, agent: 'claude' });
  // One step back leads to the start page and not to `/new`, because the chat has replaced that
  // entry in the history.
  await page.goBack();
  expect(new URL(page.url()).pathname).toBe('/');
});

test('a first chat can be sent as soon as its agent is installed', async () => {
  const server = await startServer();
  // `claude` is the very object in the server's state, so setting `present` later changes what the
  // server answers. The default only covers an empty list.
  const [claude = {}] = server.state(newChat).harnesses;
  claude.present = false;
  const page = await openPaired(server);
  // The clock is replaced before the screen opens, so that the timers it starts obey `fastForward`
  // and the test needn't really wait.
  await page.clock.install();
  await go(page, '/new');
  await page.getByText('Send waits until a coding agent is installed.').waitFor();
  claude.present = true;
  const waits = () => page.getByTestId('send-why').count();
  // Each round of the poll moves the page's clock ten seconds on, until the page has asked again
  // and the reason for waiting is gone.
  await expect.poll(() => page.clock.fastForward(10_000).then(waits)).toBe(0);
  // Once an agent is found, the page must stop asking: another minute on its clock may not add a
  // single read.
  const reads = server.seen('/harnesses').length;
  await page.clock.fastForward(60_000);
  await say(page, 'hi');
  await page.getByText('You said: hi').waitFor();
  expect(server.seen('/harnesses')).toHaveLength(reads);
});

test('the prompt of a preset gives way to that of the next one, and not to what the user has written', async () => {
  const server = await startServer();
  server.state(newChat).presets = [
    { name: 'Review', agent: 'claude', prompt: 'Review the last commit.' },
    { name: 'Fix', agent: 'codex', prompt: 'Fix the failing test.' },
  ];
  const page = await openPaired(server, '/new');
  const pick = async (name: string) => {
    await openChoices(page);
    await press(page, /^Preset/);
    await page.getByTestId('preset-chips').getByText(name).click();
    await press(page, 'Done');
    return boxText(page);
  };
  // The elements are awaited in order, so `Fix` is picked while the prompt of `Review` is still
  // untouched in the box, and may replace it.
  expect([await pick('Review'), await pick('Fix')]).toEqual(['Review the last commit.', 'Fix the failing test.']);
  // One added letter is enough to make the prompt the user's own, and the next preset then leaves
  // it alone.
  await page.getByRole('textbox').fill('Fix the failing tests.');
  expect(await pick('Review')).toBe('Fix the failing tests.');
});

test('a held first message shows as waiting, and the tags of the link are set', async () => {
  const { server, page, thread } = await openConversation();
  const { session } = thread.row;
  // The fixed answer names the session of an existing thread and says that the message is held.
  // The page must then show it as waiting in that thread.
  server.answers['POST /ask'] = { session, held: true, busy: true };
  // The list is split at its commas and the blank entry is dropped, so `club, ,boats` becomes
  // `club` and `boats`.
  await go(page, '/new?tags=club, ,boats');
  await say(page, 'later');
  await page.locator('.msg', { hasText: 'later' }).waitFor();
  const pending = await page.evaluate((key) => localStorage.getItem(key), `mivora.chat.pending.${session}`);
  // If nothing was stored, `JSON.parse` throws on the empty string, so a missing entry fails the
  // test at this point.
  expect(JSON.parse(pending ?? '')).toMatchObject([
    { state: 'sent', waiting: 'busy', id: expect.stringMatching(/-0$/) },
  ]);
  await expect
    .poll(() => bodies(server, '/session/tags'))
    .toMatchObject([{ session, tags: ['club', 'boats'], hold: true }]);
});

test('choices changed while the chat starts discard it and start it again', async () => {
  const server = await startServer();
  server.state(lists).fields = { places: [{ name: 'ledger', path: '/ledger' }] };
  // The scope ties `clerk` to the agent `claude`, which is what makes the later change to Codex
  // clear the persona.
  Object.assign(server.state(newChat), { personas: ['clerk'], scope: { clerk: { agents: ['claude'] } } });
  const page = await openPaired(server, '/new');
  // The first `/ask` is under way with the old choices for as long as it is held, so all the
  // changes below come too late for it.
  const release = server.hold('/ask');
  await say(page, 'hi');
  await openChoices(page);
  await press(page, /^Persona/);
  await press(page, /^clerk/);
  await press(page, /^Agent/);
  await press(page, 'Codex');
  await page.getByText('Codex does not take clerk, so it was cleared').waitFor();
  await press(page, /^Where/);
  await page.getByRole('menuitemradio', { name: 'ledger' }).click();
  release();

  await page.getByText('You said: hi').waitFor();
  // The second request carries the new agent and place and has no `persona`, since that was
  // cleared.
  expect(bodies(server, '/ask')[1]).toEqual({
    text: 'hi',
    target: 'new',
    parse: false,
    agent: 'codex',
    cwd: '/ledger',
  });
  // Two requests were made, but a single thread may remain: the one begun with the old choices
  // must be gone.
  expect(server.listedThreads.map(({ row }) => row.cwd)).toEqual(['/ledger']);
});

test('a persona stays chosen while the server hasn’t said which agent is its default', async () => {
  const server = await startServer();
  server.features.default_agent = true;
  const state = server.state(newChat);
  Object.assign(state, { personas: ['clerk'], scope: { clerk: { agents: ['codex'] } } });
  // The persona works with `codex` only, and `codex` is merely the server's default here. Until
  // the page knows that default, it can't tell whether the two fit.
  state.defaultAgent.effective = 'codex';
  const page = await openPaired(server, '/new');
  await openChoices(page);
  await press(page, /^Persona/);
  await press(page, /^clerk/);
  await press(page, 'Done');
  await page.getByRole('textbox').fill('Half a sentence');
  await page.locator('.page').getByText('clerk').waitFor();

  const release = server.hold('/settings/agent');
  // Waiting for the response starts together with the reload, so it can't be missed. Once the
  // presets are in and the agent setting is still held, the page is in the very state where it
  // might wrongly drop the persona.
  await Promise.all([page.waitForResponse('**/presets'), page.reload()]);
  await page.locator('.page').getByText('clerk').waitFor();
  release();
  // Checked again after the release, as the late answer may not clear the choice either.
  await page.locator('.page').getByText('clerk').waitFor();
  await say(page, 'hi');
  await page.getByText('You said: hi').waitFor();
  expect(bodies(server, '/ask')).toMatchObject([{ persona: 'clerk' }]);
});

test('a chat for another server asks only that server', async () => {
  const { home, other, page } = await openWithTwoServers();
  // Opening the page has already sent requests to the home server. They are forgotten here, so
  // that the last check sees only what the new chat caused.
  home.requests = [];

  await go(page, `/new?server=${encodeURIComponent(other.base)}`);
  // `&&` gives 0 while the agents haven't been asked for, and the count of preset reads
  // afterwards, so the poll ends only when both were read.
  await expect.poll(() => other.seen('/harnesses').length && other.seen('/presets').length).toBeGreaterThan(0);
  await say(page, 'hi');
  await page.getByText('You said: hi').waitFor();
  expect(['/harnesses', '/presets', '/ask'].flatMap((path) => home.seen(path))).toEqual([]);
});

test('files attached for one server follow a new chat that is later sent to another', async () => {
  const { home, other, page } = await openWithTwoServers();
  await go(page, '/new');
  await page.getByText('Boathouse').click();
  // The read of the presets shows that the choice of the other server has taken effect before a
  // file is attached.
  await expect.poll(() => other.seen('/presets').length).toBeGreaterThan(0);
  const buffer = Buffer.from('high water');
  await page.getByTestId('attach-files-input').setInputFiles({ name: 'tides.txt', mimeType: 'text/plain', buffer });
  await page.locator('.file-chip').waitFor();

  await go(page, '/new');
  await page.locator('.file-chip').waitFor();
  await page.getByText('Workbench').click();
  // Choosing the home server uploads nothing yet; the file goes there when the message is sent.
  expect(home.seen('/upload', 'POST')).toEqual([]);
  await say(page, 'Read this');
  await expect.poll(() => bodies(home, '/ask')[0]?.text).toMatch(/^Read this\n\nShared file: .*tides\.txt$/);
  const [, path = ''] = String(bodies(home, '/ask')[0]?.text).split('Shared file: ');
  // The path named in the message must exist on the home server, or the agent would be pointed at
  // a file that lies elsewhere.
  expect(home.state(files).disk.has(path)).toBe(true);
  // The bytes are compared whole, in a list of one, which also proves that the file was uploaded
  // once.
  expect(home.seen('/upload', 'POST').map(({ raw }) => raw)).toEqual([buffer]);
});

test('a picture attached for another server shows from there, and follows words into a thread or a text', async () => {
  const thread = sampleThread('Tides', []);
  const { home, other, page } = await openWithTwoServers([thread]);
  home.state(contacts).contacts = [{ id: 'bo', name: 'Bo', phones: ['+44 1'], networks: [{ id: 'sms', name: 'SMS' }] }];
  const buffer = samplePicture('beach', 60, 40).data;
  const picture = page.locator('.composer .file-tile img');
  // Attaches the picture while the other server is chosen, then moves to a text from the home
  // server. The second wait is the point: the picture must still show, though the home server
  // doesn't have it yet.
  const attachForOther = async (name: string) => {
    await go(page, `/new?server=${encodeURIComponent(other.base)}`);
    await page.getByTestId('attach-files-input').setInputFiles({ name, mimeType: 'image/png', buffer });
    await picture.waitFor();
    await go(page, '/new?to=person');
    await page.getByText('Workbench').click();
    await picture.waitFor();
  };
  // The server picks the folder, so the stored path is looked up by the name it ends with. Before
  // the upload this gives `undefined`.
  const homePath = (name: string) => [...home.state(files).disk.keys()].find((path) => path.endsWith(name));

  await attachForOther('beach.png');
  expect(home.seen('/upload')).toEqual([]);
  await page.getByRole('textbox').fill('Look');
  await page.evaluate(() => dispatchEvent(new Event('mivora:open-chat-menu')));
  await page.getByText('Share…').click();
  await page.getByText('Send what I typed to…').click();
  await page.getByRole('menuitem', { name: 'Tides' }).click();
  await page.waitForURL(/\/t\//);
  // The words go to the thread as a draft, not as a reply, and the file is named by its path on
  // the home server.
  await expect.poll(() => bodies(home, '/draft')[0]?.text).toBe(`Look\n\nShared file: ${homePath('beach.png')}`);

  await attachForOther('pier.png');
  await page.getByTestId('new-to-search').fill('Bo');
  await page.getByTestId('people-found').getByText('Bo', { exact: true }).last().click();
  await page.getByTestId('text-way').waitFor();
  await say(page, 'See');
  await page.waitForURL(/\/t\/bo-sms$/);
  // The thread is named after the person and the network, `bo` and `sms`, and nothing else may
  // have been sent as a reply.
  expect(bodies(home, '/reply')).toEqual([{ session: 'bo-sms', text: `See\n\nShared file: ${homePath('pier.png')}` }]);
});

test('a person is texted only once there is a way to reach them', async () => {
  const server = await startServer();
  server.state(contacts).contacts = [
    { id: 'ann', name: 'Ann', phones: [], networks: [] },
    { id: 'bo', name: 'Bo', phones: ['+44 1'], networks: [{ id: 'sms', name: 'SMS' }] },
  ];
  const page = await openPaired(server, '/new?to=person');
  const choose = async (name: string) => {
    await page.getByTestId('new-to-search').fill(name);
    await page.getByTestId('people-found').getByText(name, { exact: true }).last().click();
  };
  // Ann has no phone and no network, so sending must be refused and must fall back neither to an
  // agent nor to a reply.
  await choose('Ann');
  await say(page, 'hello');
  await page.getByText('Choose how to reach Ann first').waitFor();
  await expect.poll(() => boxText(page)).toBe('hello');
  expect([...server.seen('/ask'), ...server.seen('/reply')]).toEqual([]);

  await page.getByRole('button', { name: 'Back to an agent' }).click();
  // `hello` is still in the box from the refused attempt. The key press below sends it to Bo as it
  // is.
  await choose('Bo');
  await page.getByTestId('text-way').waitFor();
  await page.getByRole('textbox').press('Control+Enter');
  await page.waitForURL(/\/t\/bo-sms$/);
  expect(bodies(server, '/reply')).toEqual([{ session: 'bo-sms', text: 'hello' }]);
});

test('another tab’s new chat leaves the person who was chosen in this one', async () => {
  const server = await startServer();
  server.state(contacts).contacts = [
    { id: 'bo', name: 'Bo', phones: ['+44 1'], networks: [{ id: 'sms', name: 'SMS' }] },
  ];
  const page = await openPaired(server, '/new?to=person');
  await page.getByTestId('new-to-search').fill('Bo');
  await page.getByTestId('people-found').getByText('Bo', { exact: true }).last().click();
  // A page of the same context shares its storage, which is how one tab could disturb the choice
  // made in the other.
  const tab = await page.context().newPage();
  await go(tab, '/new');
  // Only when the second tab has drawn its agent screen has it had its chance to interfere.
  await tab.getByPlaceholder('Start a new chat…').waitFor();
  await say(page, 'hello');
  await page.waitForURL(/\/t\/bo-sms$/);
  expect(server.seen('/ask')).toEqual([]);
});

test('whoever writes on while a new chat opens writes there, and the words of another tab stay where they are', async () => {
  const server = await startServer();
  const page = await openPaired(server, '/new');
  const release = server.hold('/ask');
  await say(page, 'Low water?');
  const tab = await page.context().newPage();
  await go(tab, '/new');
  // These words are typed while the first tab's chat is still starting, so clearing its box on
  // success could hit them too.
  await tab.getByRole('textbox').fill('Plan the week');
  release();
  await page.getByText('You said: Low water?').waitFor();
  // Typed without choosing a box first, so the keys go wherever the focus is. The opened chat must
  // have taken it.
  await page.keyboard.type('And tomorrow?');
  expect([await boxText(page), await boxText(tab)]).toEqual(['And tomorrow?', 'Plan the week']);
});

test('words for a server that is no longer paired wait until another one is chosen', async () => {
  const { home, page } = await openWithTwoServers();
  await go(page, '/new');
  await page.getByText('Boathouse').click();
  await page.getByRole('textbox').fill('Sum up May');
  // Removing the stored pairings makes the other server unknown, while the choice of it and the
  // words outlive the reload.
  await page.evaluate(() => localStorage.removeItem('mivora.chat.otherPairings'));
  await page.reload();
  await page.getByText('needs pairing').waitFor();
  await page.getByText('Workbench').click();
  // The old choice stays on screen until the new one's page has been drawn.
  await page.getByText('needs pairing').waitFor({ state: 'detached' });
  await page.getByRole('textbox').press('Control+Enter');
  await expect.poll(() => bodies(home, '/ask')).toMatchObject([{ text: 'Sum up May' }]);
});

test('saving a draft keeps the words typed meanwhile, deleting it can be undone, and opening it consumes it', async () => {
  const server = await startServer();
  const page = await openPaired(server, '/new');
  const box = page.getByRole('textbox');
  await box.fill('For later');
  const release = server.hold('/drafts/saved');
  await page.getByTestId('save-draft').click();
  // The save is still unanswered, so its success may remove only what was saved and not the newer
  // words.
  await box.fill('For now');
  release();
  await page.getByTestId('saved-toast').waitFor();
  await page.reload();
  await page.getByRole('button', { name: 'Delete draft' }).click();
  await expect.poll(() => server.state(composer).savedDrafts).toEqual([]);
  await page.getByTestId('saved-toast').getByText('Undo').click();
  await page.getByTestId('saved-draft').click();
  // The opened draft goes above what is already in the box, with a blank line between, so neither
  // text is lost.
  await expect.poll(() => boxText(page)).toBe('For later\n\nFor now');
  await expect.poll(() => server.state(composer).savedDrafts).toEqual([]);

  // If the server refuses the Undo, the words are still the user's.
  await page.getByTestId('save-draft').click();
  await page.getByRole('button', { name: 'Delete draft' }).click();
  // The fault is limited to POST, so that its single use is spent on the Undo and not on a request
  // of another kind.
  server.faults.push({ path: '/drafts/saved', method: 'POST', times: 1, do: 500, body: { error: 'disk full' } });
  await page.getByTestId('saved-toast').getByText('Undo').click();
  await page.getByText('Not saved: disk full').waitFor();
  expect(await boxText(page)).toBe('For later\n\nFor now');
});

test('a first message that may have arrived says so after a restart, and its late chat leaves the next one alone', async () => {
  const server = await startServer([sampleThread('Tides')]);
  const first = await openPaired(server, '/new');
  // The request stays without an answer until the tab is closed, so the page can't learn whether
  // the message arrived.
  server.faults = [{ path: '/ask', times: 1, do: 'wait' }];
  await say(first, 'Low water?');
  await expect.poll(() => server.seen('/ask').length).toBe(1);
  expect(await boxText(first)).toBe('');
  await first.getByTestId('not-started').getByText('Low water?').waitFor();
  // The new page belongs to the same context and so finds what the first one stored about the
  // message.
  const page = await first.context().newPage();
  await first.close();
  // The app opens where the user was.
  await go(page, '/');
  const waiting = page.getByTestId('not-started');
  await waiting.getByText('It isn’t known whether this arrived.').waitFor();
  expect([await waiting.textContent(), await boxText(page)]).toEqual([expect.stringContaining('Low water?'), '']);

  const release = server.hold('/ask');
  await waiting.getByRole('button', { name: 'Retry' }).click();
  await expect.poll(() => server.seen('/ask').length).toBe(2);
  // The user leaves during the held retry and begins another chat, so the first one becomes ready
  // while other words are being typed.
  await page.getByRole('link', { name: 'Back' }).click();
  await page.getByRole('link', { name: 'New chat', exact: true }).click();
  await page.getByRole('textbox').pressSequentially('High ');
  release();
  // `Tides` and the late chat make two. From here on the page may hear of it at any moment.
  await expect.poll(() => server.listedThreads.length).toBe(2);
  // The pause between the keys stretches the typing, so a change of page or a cleared box in the
  // middle would cost letters and show in the next check.
  await page.getByRole('textbox').pressSequentially('water?', { delay: 50 });
  expect([new URL(page.url()).pathname, await boxText(page)]).toEqual(['/new', 'High water?']);
  await page.getByTestId('late-news').getByText('The new chat is ready').click();
  await page.getByText('You said: Low water?').waitFor();
});

test('the menu’s new chat for a project changes an open new-chat screen, and keeps its words', async () => {
  const server = await startServer([sampleThread('Tides', [], { project: 'harbour', spaces: ['project:harbour'] })]);
  // The project's label comes from `project_groups`, `Harbour / site`, while the folder sent to
  // the server comes from the place named `harbour`.
  server.state(lists).fields = {
    places: [{ name: 'harbour', path: '/home/ada/harbour' }],
    spaces: [{ id: 'project:harbour', kind: 'project', name: 'harbour' }],
    project_groups: { harbour: { group: 'Harbour', name: 'site' } },
  };
  const page = await openPaired(server, '/new');
  await page.getByRole('textbox').fill('When does it turn?');
  await page.getByRole('button', { name: 'Menu' }).click();
  await page.getByRole('button', { name: 'Show Chats' }).click();
  await page.locator('.pill[aria-haspopup="dialog"]').last().click();
  await page.getByRole('checkbox', { name: /site/ }).click();
  await page.keyboard.press('Escape');
  await page.getByRole('link', { name: 'New chat · Harbour / site' }).click();
  await page.getByRole('button', { name: /^Where and which agent: Harbour \/ site/ }).waitFor();
  await page.getByRole('textbox').press('Control+Enter');
  await expect
    .poll(() => bodies(server, '/ask'))
    .toMatchObject([{ text: 'When does it turn?', cwd: '/home/ada/harbour' }]);
});

test('a long list on the new-chat screen shows from its top', async () => {
  const server = await startServer();
  // Thirty drafts make the list long enough to scroll, and the two lines typed below make the box
  // grow, which may not move the view.
  const drafts = Array.from({ length: 30 }, (_, at) => ({ id: `d${at}`, title: `Draft ${at}`, text: 'Words', at }));
  server.state(composer).savedDrafts.push(...drafts);
  const page = await openPaired(server, '/new');
  await page.getByTestId('saved-draft').last().waitFor();
  await page.getByRole('textbox').fill('Two\nlines');
  expect(await page.locator('.viewport').evaluate((view) => view.scrollTop)).toBe(0);
});

test('words carried out of a thread return to it unless they are sent', async () => {
  const { page } = await openConversation();
  await page.getByRole('textbox').fill('Carried');
  // The key is held for 1,200 milliseconds to open a new chat with the words instead of sending
  // them.
  await longPress(page.locator('.send-wrap button').first(), 1_200);
  await page.getByPlaceholder('Start a new chat…').waitFor();
  expect(await boxText(page)).toBe('Carried');
  await page.goBack();
  await page.getByText('Message 4').waitFor();
  expect(await boxText(page)).toBe('Carried');
  // The words have returned to their thread, so they may not turn up in a fresh chat as well.
  await go(page, '/new');
  expect(await boxText(page)).toBe('');
});

test('the ask key brings its page along, with a screenshot that is uploaded once', async () => {
  const server = await startServer();
  const page = await openPaired(server, '/threads');
  await page.getByRole('button', { name: 'Ask about this page' }).click();
  // Turns the screenshot on, off and on again, waiting for the button to show each state. Two
  // shots are thus asked for, and still a single upload may follow.
  for (const pressed of [true, false, true]) {
    await page.getByTestId('about-shot').click();
    await page.getByRole('button', { name: 'Screenshot', pressed, exact: true }).waitFor();
  }
  await say(page, 'What is this?');
  await page.waitForURL(/\/t\//);
  expect(server.seen('/upload', 'POST')).toHaveLength(1);
  expect(bodies(server, '/ask')[0]?.text).toMatch(
    /^\[Looking at: .+\]\n\nWhat is this\?\n\nShared file: \S+\/screenshot-\d{12}\.jpg$/,
  );
});
