/*
 * Checks the home screen against a sample server: questions and permissions, alerts, unread
 * replies, digests, the agenda and the choice of server. A test sets up the server’s state, opens
 * a paired page, acts as a user would, and then looks both at the screen and at the requests the
 * server has seen. Where the order of events matters, `hold` keeps a path’s requests waiting until
 * the function it returned is called, and an entry in `faults` makes a request fail. A fault
 * together with a hold gives a failure that comes at a chosen moment.
 */
import type { Locator } from 'playwright';
import { expect, test } from 'vitest';
import { numberedMessages, permission, sampleThread } from '../server/fixtures';
import { message } from '../server/SampleThread';
import { writeTasks } from '../server/subjects/documents/orgFiles';
import { alerts } from '../server/subjects/lists/alerts';
import { go, openPaired, type Page, ready, startServer, threadPath } from './driver';

const oneQuestion = (key: string, question: string) => ({
  key,
  id: 'r1',
  kind: 'question',
  questions: [{ question, options: [{ n: 1, label: 'Bergen' }] }],
});

const press = (page: Page, name: string) => page.getByRole('button', { name }).click();
/**
 * Asks the browser which element is on top at a point 5 px below the line’s upper edge, so a line
 * under a header counts as hidden even though it is inside the window. Outside the window the
 * answer is null, which no element contains, so that gives false as well. The line has to reach
 * across x = 180, the middle of a window 360 px wide.
 */
const isInSight = (line: Locator) =>
  line.evaluate((element) => element.contains(document.elementFromPoint(180, element.getBoundingClientRect().top + 5)));
const refresh = (page: Page) => page.getByTestId('dash-refresh').click();

test('questions and permissions are answered on home, and a changed question is asked again', async () => {
  const [asks, waits] = [sampleThread('Pages'), sampleThread('Release')];
  asks.ask(oneQuestion('k1', 'Which harbour?'));
  waits.ask(permission);
  const server = await startServer([asks, waits]);
  const page = await openPaired(server);
  await page.getByText('Which harbour?').waitFor();

  // From here on the cards can only follow the answers.
  server.hold('/dashboard');
  // The page still shows k1 when the server already asks k2, so the first press answers a question
  // that is gone. Only the reply to that answer can bring the new wording, as the dashboard is
  // held to the end of the test.
  asks.ask(oneQuestion('k2', 'Which harbour comes first?'));
  await page.getByRole('radio', { name: 'Bergen' }).click();
  await page.getByText('Which harbour comes first?').waitFor();
  await page.getByText('The question changed — choose again.').waitFor();
  await page.getByRole('radio', { name: 'Bergen' }).click();
  const card = page.locator('.need-card').last();
  const asking = await card.boundingBox();
  await page.getByRole('button', { name: /No$/ }).click();
  await page.getByText('Answered “No”').waitFor();
  // The keys of a further card would stay where they are.
  expect((await card.boundingBox())?.height).toBe(asking?.height);
  await page.getByText('Needs you').waitFor({ state: 'detached' });

  const answers = [{ question_index: 0, selected: [1] }];
  // The first entry is the answer to the outdated question: it carries k1, the key of what the
  // user saw, and is not sent again under k2 without a new choice. `selected` holds the option’s
  // `n`, so Bergen is 1, while `question_index` counts from 0.
  expect(server.seen('/session/answer').map(({ body }) => body)).toEqual([
    { session: asks.row.session, key: 'k1', answers, request_id: 'r1' },
    { session: asks.row.session, key: 'k2', answers, request_id: 'r1' },
    { session: waits.row.session, key: permission.key, choice: 3 },
  ]);
});

test('what was answered elsewhere says so on home until that is closed, and leads to the user’s own words', async () => {
  const waits = sampleThread('Release', numberedMessages(2));
  waits.ask(permission);
  const server = await startServer([waits]);
  const page = await openPaired(server, '/', { viewport: { width: 360, height: 430 } });
  const no = page.getByRole('button', { name: /No$/ });
  await ready(no);
  // A poll could take the key away before it is pressed.
  const polls = ['/dashboard', '/sessions/state'].map((path) => server.hold(path));
  // The request is settled on the server while both polls are held, so the page still offers the
  // key and the press comes too late.
  waits.approval = null;
  await no.click();
  for (const release of polls) release();
  const tooLate = page.getByText('This request was already answered.');
  await tooLate.waitFor();
  await refresh(page);
  expect(await tooLate.isVisible()).toBe(true);
  await page.locator('.need-card').getByRole('button', { name: 'Close' }).click();
  await tooLate.waitFor({ state: 'detached' });

  // So long that the window shows only its end.
  const options = Array.from({ length: 12 }, (_, at) => ({ n: at + 1, label: `Pier ${at + 1}` }));
  waits.ask({ ...oneQuestion('k1', 'Which harbour?'), questions: [{ question: 'Which harbour?', options }] });
  await refresh(page);
  // Key by key: who types is where they have scrolled to.
  await page.getByRole('textbox', { name: 'Which harbour?' }).pressSequentially('Neither of them');
  // A permission takes the place of the question while words are being typed into it. The typed
  // answer can then no longer be given, and its card has to say so too.
  waits.ask({ ...permission, asked_at: Date.now() / 1_000 });
  await ready(no);
  await tooLate.waitFor();
  waits.ask();
  await no.waitFor({ state: 'detached' });
  // The permission’s card has just gone from the page, and what is left must not have moved the
  // notice out of the user’s sight.
  expect(await isInSight(tooLate)).toBe(true);
  // The words that could not be sent have become a link, and following it puts them into a text
  // box, where they can still be used.
  await page.getByRole('link', { name: 'Neither of them' }).click();
  await expect.poll(() => page.getByRole('textbox').inputValue()).toBe('Neither of them');
});

test('after an answer, what came of it is in sight, not under the header', async () => {
  const threads = ['Pages', 'Boats', 'Tides'].map((title) => sampleThread(title));
  const options = Array.from({ length: 8 }, (_, at) => ({ n: at + 1, label: `Pier ${at + 1}` }));
  for (const thread of threads) {
    // The question’s text is its key as well, so the three cards have different keys: “Where to,
    // Pages?”, “Where to, Boats?” and “Where to, Tides?”.
    const question = `Where to, ${thread.row.title}?`;
    thread.ask({ ...oneQuestion(question, question), questions: [{ question, options }] });
  }
  const page = await openPaired(await startServer(threads));
  const card = page.locator('.need-card').nth(1);
  await card.getByRole('textbox').fill('To neither of them');
  // Scrolls until the card’s top is 20 px above the window: a card at 300 is scrolled by 320 and
  // ends at -20. When the long card then shrinks to one line, that line would be out of sight
  // unless the page scrolls back to it.
  await card.evaluate((element) => window.scrollBy(0, element.getBoundingClientRect().top + 20));
  await card.locator('.send-answer').click();
  const answered = page.getByText('Answered “To neither of them”');
  await answered.waitFor();
  expect(await isInSight(answered)).toBe(true);
});

test('an answer that fails after the user has left home finds them, and leads to its thread', async () => {
  const waits = sampleThread('Release', numberedMessages(2));
  waits.ask(permission);
  const server = await startServer([waits]);
  const page = await openPaired(server);
  const no = page.getByRole('button', { name: /No$/ });
  await ready(no);
  server.faults.push({ path: '/session/answer', times: 1, do: 500 });
  // The answer is held as well as made to fail, so that the failure comes after home has been left
  // and its card can no longer show it.
  const release = server.hold('/session/answer');
  await no.click();
  await page.getByTestId('new-chat').click();
  await page.locator('.home-page').waitFor({ state: 'detached' });
  release();
  await page.getByRole('button', { name: /^Not sent to Release: / }).click();
  await page.waitForURL(`**${threadPath(waits)}`);
});

test('an alert’s action asks first, and “Fix it” asks an agent in English whatever the language', async () => {
  const server = await startServer();
  server.state(alerts).alerts = [
    { id: 'old', title: 'Old snapshots', actions: [{ id: 'prune', label: 'Prune' }] },
    { id: 'disk', title: 'Disk full' },
  ];
  // The page is in Swedish from here on, so the steps below find things by test id, by selector or
  // by words that come from the server, such as “Prune”.
  server.answers['GET /settings/language'] = { language: 'sv' };
  const page = await openPaired(server);
  await page.locator('html[lang^="sv"]').waitFor();

  await press(page, 'Prune');
  // The first press has sent nothing yet; the action runs after the confirmation.
  expect(server.seen('/alerts/action')).toEqual([]);
  await page.getByTestId('alert-action-yes').click();
  await page.getByTestId('alert-result').getByText('freed 61 GB').waitFor();

  const fix = page.locator('[data-alert="disk"] .primary');
  await ready(fix);
  await fix.click();
  await page.waitForURL(/\/t\//);
  expect(server.seen('/ask')[0]?.body).toMatchObject({
    target: 'new',
    parse: false,
    text: expect.stringMatching(/^An alert from the server: Disk full\n\nLook into it, and fix it if that is safe/),
  });

  // An answer that comes after the user has left takes them nowhere.
  await page.goBack();
  const release = server.hold('/ask');
  await ready(fix);
  await fix.click();
  await page.getByTestId('new-chat').click();
  await page.locator('.home-page').waitFor({ state: 'detached' });
  // The wait is set up before the release, since an answer that came in between would be missed.
  const answered = page.waitForEvent('requestfinished', (request) => request.url().endsWith('/ask'));
  release();
  await answered;
  await page.getByTestId('late-news').getByText('Disk full').waitFor();
  await page.getByRole('textbox').first().fill('Something else');
  // The new chat was started by hand and has words in it. The late answer shows up as news, and
  // the address stays where the user went.
  expect(new URL(page.url()).pathname).toBe('/new');
});

test('a new reply is unread until marked, and a digest that fails to play keeps its dot', async () => {
  const thread = sampleThread('Tides', numberedMessages(2));
  const server = await startServer([thread]);
  server.state(alerts).digests = [{ id: 'd', n: 1, title: 'Morning', speech: { id: 7 } }];
  const page = await openPaired(server);
  await page.getByText('Recaps').waitFor();
  expect(await page.getByText('Unread replies').count()).toBe(0);
  thread.say(message('assistant', 'The tables are done.'));
  await refresh(page);
  await page.getByRole('link', { name: /New reply.*The tables are done/ }).waitFor();
  await press(page, 'Mark all read');
  await page.getByText('Unread replies').waitFor({ state: 'detached' });
  // Marks the thread on the server itself, as another device could. Marking all as read on home
  // has to clear this flag too, not just the count of new replies.
  thread.row.marked_unread = true;
  await page.getByRole('link', { name: 'All threads' }).click();
  await page.locator('.thread-row.unread').waitFor();
  await page.goBack();
  await press(page, 'Mark all read');
  await page.getByText('Unread replies').waitFor({ state: 'detached' });
  await expect.poll(() => thread.row.marked_unread).toBe(false);

  const dot = page.getByRole('img', { name: 'not heard yet' });
  // With the request held, the dot goes as soon as Play is pressed, before the server has
  // answered. The release lets the 500 through, and the dot has to come back, as nothing was
  // heard.
  server.faults.push({ path: '/speech/ctl', times: 1, do: 500 });
  const release = server.hold('/speech/ctl');
  await press(page, 'Play Morning');
  await dot.waitFor({ state: 'detached' });
  release();
  await dot.waitFor();
  // A single digest has no screen to lead to.
  expect(await page.locator('a[href^="/digests/"]').count()).toBe(0);
});

test('all digests are a link away from home, page by page, and play there', async () => {
  // Newest first, a day apart: with a count of 62, index 0 is “Morning 62” from now and index 61
  // is “Morning 1” from 61 days ago. The first 60 rows therefore end at “Morning 3”, and 2 and 1
  // are left for “Load earlier”.
  const digestsOf = (title: string, count: number) =>
    Array.from({ length: count }, (_, index) => ({
      id: 'daily',
      n: count - index,
      title: `${title} ${count - index}`,
      changed_at: Date.now() / 1_000 - index * 86_400,
      speech: { id: index, heard: true },
    }));
  const other = await startServer([], { name: 'Boathouse', code: 'BOAT5678' });
  other.state(alerts).digests = digestsOf('Boats', 1);
  const own = await startServer();
  own.state(alerts).digests = digestsOf('Morning', 62);
  const page = await openPaired(own, '/', { others: [other] });
  await page.getByRole('link', { name: 'All digests' }).click();
  const rows = page.locator('[data-digest]');
  await page.getByText('Morning 3', { exact: true }).waitFor();
  expect(await rows.count()).toBe(60);

  // The first “Load earlier” fails. The button has to stay, so that a second press can fetch the
  // same page without losing or doubling a row.
  own.faults.push({ path: '/alerts/digests', times: 1, do: 500 });
  await press(page, 'Load earlier');
  await page.getByRole('alert').waitFor();
  await press(page, 'Load earlier');
  await page.getByText('Morning 1', { exact: true }).waitFor();
  expect(await rows.count()).toBe(62);
  expect(await page.getByRole('button', { name: 'Load earlier' }).count()).toBe(0);

  await page.getByTestId('server-strip').getByText('Boathouse').click();
  await press(page, 'Play Boats 1');
  await expect.poll(() => other.seen('/speech/ctl').length).toBe(1);
  // Both servers have a digest with speech id 0, so the request must go to the server that the
  // digest came from.
  expect(own.seen('/speech/ctl')).toEqual([]);
  await page.getByRole('link', { name: 'Back' }).click();
  await page.getByText('Morning 62', { exact: true }).waitFor();
});

test('the agenda shows six items, marks one done with Undo, stays folded, and is whole in the organiser', async () => {
  const server = await startServer();
  server.features.org = true;
  // Tasks 1 to 8 are for today and task 9 is for tomorrow. Home shows six, so “2 more” is 8 - 6:
  // tomorrow’s task isn’t counted. With one done it is 7 - 6 = 1, and Undo makes it 2 again.
  const task = (number: number) => ({ title: `Task ${number}`, state: 'NEXT', inDays: number > 8 ? 1 : 0 });
  writeTasks(
    server,
    Array.from({ length: 9 }, (_, index) => task(index + 1)),
  );
  const page = await openPaired(server);

  await page.getByText('2 more in the organiser').waitFor();
  await page.getByRole('checkbox', { name: 'Mark done: Task 1' }).click();
  await page.getByText('1 more in the organiser').waitFor();
  await press(page, 'Undo');
  await page.getByText('2 more in the organiser').waitFor();
  expect(server.seen('/org/state').map(({ body }) => body.state)).toEqual(['DONE', 'NEXT']);

  await press(page, 'Agenda');
  await page.reload();
  // After the reload the section is still folded, and its heading still counts today’s eight
  // tasks.
  await page.getByRole('button', { name: 'Agenda 8', expanded: false }).click();
  await page.getByText('2 more in the organiser').click();
  await page.getByRole('region', { name: 'Tomorrow' }).getByText('Task 9').waitFor();
});

test('the server chosen on home also narrows the list of threads', async () => {
  const other = await startServer([sampleThread('Boats')], { name: 'Boathouse', code: 'BOAT5678' });
  const own = await startServer([sampleThread('Tides')]);
  const page = await openPaired(own, '/', { others: [other] });
  await page.getByText('Tides').waitFor();

  await page.getByTestId('server-strip').getByText('Boathouse').click();
  await page.getByText('Tides').waitFor({ state: 'detached' });
  const stored = await page.evaluate(() => localStorage.getItem('mivora.chat.threadFilter'));
  // The choice is kept under the filter that the list of threads reads, by the server’s address
  // and not by its name.
  expect(JSON.parse(stored ?? '')).toMatchObject({ server: other.base });
  await go(page, '/threads');
  await page.getByText('Boats').waitFor();
  expect(await page.getByText('Tides').count()).toBe(0);
});
