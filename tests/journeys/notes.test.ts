import { expect, test } from 'vitest';
import { dateChoices } from '../../app/organiser/note/dateChoices';
import type { StandIn } from '../server/StandIn';
import { type Task, writeOrgFile, writeTasks } from '../server/subjects/documents/orgFiles';
import { orgListen } from '../server/subjects/documents/orgListen';
import { openPaired, type Page, say, startServer } from './driver';

async function startOrganiser(tasks: Task[], name = 'Home') {
  // The code is built from the name, `BOAT1234` for `Boat`, so two servers in one test don't share
  // one.
  const server = await startServer([], { name, code: `${name.toUpperCase()}1234` });
  server.features.org = true;
  writeTasks(server, tasks);
  return server;
}

/**
 * By default a name also matches as part of a longer one and in any case; `exact` keeps similar
 * buttons apart.
 */
const key = (page: Page, name: string) => page.getByRole('button', { name, exact: true });

/**
 * With a time in it the text is read as local time. A bare date would be read as UTC and could
 * fall on the day before in zones west of it.
 */
const dayName = (day: string) =>
  new Date(`${day}T12:00`).toLocaleDateString('en-GB', { weekday: 'long', day: 'numeric', month: 'long' });

test('a task is put off on its page, which says until when, and the agenda has it there', async () => {
  const server = await startOrganiser([{ title: 'Paint the hull', state: 'TODO', inDays: 0 }]);
  const page = await openPaired(server, '/organiser');
  const today = page.locator('section', { hasText: 'Today' });
  await today.getByRole('link', { name: 'Paint the hull' }).click();
  await key(page, 'Schedule').click();
  await key(page, 'Saturday').click();
  await page.getByLabel('Time (optional)').fill('09:30');
  await key(page, 'Save').click();
  const { saturday } = dateChoices(new Date());
  await page.getByText(`Scheduled for ${dayName(saturday)} at 09:30.`).waitFor();
  await page.getByTitle('Change the date').getByText(saturday).waitFor();

  await page.goBack();
  await page.getByRole('link', { name: 'Paint the hull' }).getByText('09:30').waitFor();
  // The put-off task was the only one for today, so the whole section goes and not just its row.
  expect(await today.count()).toBe(0);
});

test('a repeating task that is done says when it comes next, and a double tap moves it on once', async () => {
  const server = await startOrganiser([{ title: 'Water the seedlings', state: 'TODO', inDays: 0, repeatDays: 7 }]);
  const page = await openPaired(server, '/organiser/note?path=inbox.org&at=1');
  await key(page, '✓ Done').click({ clickCount: 2, delay: 100 });
  // Due today and repeating every 7 days, the task moves one week on. A second tap that counted
  // would move it two, and would add a second request.
  const { nextWeek } = dateChoices(new Date());
  await page.getByText(`Repeats — next on ${dayName(nextWeek)}.`).waitFor();
  await page.getByTitle('Change the date').getByText(nextWeek).waitFor();
  expect(server.seen('/org/state')).toHaveLength(1);
});

test('a note that moves takes its page and the question about it along, on its own server', async () => {
  const tasks = [
    { title: 'Learn to splice', state: 'TODO', inDays: 0 },
    { title: 'Buy rope', state: 'TODO', inDays: 0 },
  ];
  // Both servers hold the same tasks, so a request sent to the wrong one would succeed unnoticed.
  // The check on `home` at the end rules that out.
  const other = await startOrganiser(tasks, 'Boat');
  const home = await startOrganiser(tasks);
  const page = await openPaired(
    home,
    `/organiser/note?${new URLSearchParams({ path: 'inbox.org', at: '1', server: other.base })}`,
    {
      others: [other],
    },
  );
  const question = page.getByPlaceholder('Ask about this…');
  await question.fill('Which rope is best?');
  await key(page, 'Move to…').click();
  await page.getByLabel('Someday').click();
  await key(page, 'Move to Someday').click();
  await page.getByText('Moved to Someday.').waitFor();
  expect(new URL(page.url()).searchParams.get('path')).toBe('someday.org');
  expect(await question.inputValue()).toBe('Which rope is best?');
  // Changing the state after the move proves that the page has taken on the new file as well as
  // the new address.
  await key(page, 'WAITING').click();
  await page.getByText('Now WAITING.').waitFor();
  expect(other.seen('/org/state')[0]?.body).toMatchObject({ path: 'someday.org', title: 'Learn to splice' });
  expect(home.seen('/org/refile')).toEqual([]);

  await page.evaluate(() => {
    const query = new URLSearchParams(location.search);
    query.set('path', 'inbox.org');
    query.set('at', '1');
    query.delete('title');
    history.pushState({ idx: 1 }, '', `?${query}`);
    dispatchEvent(new PopStateEvent('popstate'));
  });
  await page.getByRole('heading', { name: 'TODO Buy rope' }).waitFor();
  expect(await question.inputValue()).toBe('');
});

test('what somebody else has renamed meanwhile stays as it is, and the page says so with the way back', async () => {
  const server = await startOrganiser([{ title: 'Paint the hull', state: 'TODO', inDays: 0 }]);
  const page = await openPaired(server, '/organiser/note?path=inbox.org&at=1');
  // The button shows that the old version has been read; a rename before that would leave nothing
  // to notice.
  await key(page, '✓ Done').waitFor();
  writeTasks(server, [{ title: 'Paint the deck', state: 'TODO', inDays: 0 }]);
  const changed = page.getByText('This note changed since the list was drawn.');
  await key(page, '✓ Done').click();
  await changed.waitFor();

  // A refused sheet keeps what was chosen.
  await key(page, 'Deadline').click();
  // The first notice has to go before the sheet is tried, or it could be mistaken for the sheet's
  // own.
  await expect.poll(() => changed.count()).toBe(0);
  await page.getByLabel('Date', { exact: true }).fill('2031-05-06');
  await key(page, 'Save').click();
  await page.getByRole('dialog').getByText('This note changed').waitFor();
  expect(await page.getByLabel('Date', { exact: true }).inputValue()).toBe('2031-05-06');
  await page.getByRole('link', { name: 'Back to the Organiser' }).click();
  await page.getByRole('link', { name: 'Paint the deck' }).waitFor();
});

/** Fills the inbox with two tasks of one title, below some other lines. */
const writeTwins = (server: StandIn, above: string[] = []) =>
  writeOrgFile(
    server,
    'inbox.org',
    [
      ...above,
      "* TODO Call Mum's sister",
      'About the boat.',
      '',
      "* TODO Call Mum's sister",
      'About the harbour.',
    ].join('\n'),
  );

test('the lower of two to-dos of one title opens in a new tab, is read aloud and asked about, wherever it has moved', async () => {
  const server = await startOrganiser([]);
  const write = (...above: string[]) => writeTwins(server, above);
  write();
  const page = await openPaired(server, '/organiser?view=inbox');
  const lower = page.getByRole('link', { name: 'Call Mum' }).last();
  await lower.waitFor();
  write('* Tides');
  // The wait for the new tab starts before the click, so that its opening can't be missed.
  const opening = page.context().waitForEvent('page');
  await lower.click({ button: 'middle' });
  const tab = await opening;
  await tab.getByText('About the harbour.').waitFor();

  write('* Tides', 'High water is at six.');
  await key(tab, 'Listen').click();
  await expect.poll(() => server.state(orgListen).reading?.report()).toMatchObject({ at: 6, line: 0 });
  await tab.locator('.reading', { hasText: 'Call Mum' }).waitFor();

  write('High water is at six.');
  await say(tab, 'When?');
  await tab.waitForURL(/\/t\//);
  expect(server.seen('/org/ask').map(({ body }) => body.at)).toEqual([5]);
});

test('after a change of its state, the way back leads to the row of a task, and a reload shows the same one', async () => {
  const server = await startOrganiser([]);
  writeTwins(server);
  const page = await openPaired(server, '/organiser?view=inbox');
  await page.getByRole('link', { name: 'Call Mum' }).last().press('Enter');
  await key(page, 'WAITING').press('Enter');
  await page.getByText('Now WAITING.').waitFor();
  await page.goBack();
  await expect.poll(() => page.evaluate(() => document.activeElement?.textContent)).toMatch(/^WAITING Call/);
  await page.goForward();
  await page.reload();
  // Only the lower twin has this line, so the reload hasn't slipped to the upper one of the same
  // title.
  await page.getByText('About the harbour.').waitFor();
});

test('who has gone on to another page while a note was loading gets that page, at its own address', async () => {
  const server = await startOrganiser([{ title: 'Paint the hull', state: 'TODO', inDays: 0 }]);
  const page = await openPaired(server, '/organiser');
  const answer = server.hold('GET /org/read');
  await page.getByRole('link', { name: 'Paint the hull' }).click();
  await expect.poll(() => server.seen('/org/read')).toHaveLength(1);
  // The executor of a promise runs at once, so `load` is the real `resolve` before it is first
  // called; the empty function only gives it a value until then.
  let load = () => {};
  const loading = new Promise<void>((resolve) => (load = resolve));
  // Scripts requested from now on wait for `load`, so the next page can't be drawn while the
  // note's answer comes in.
  await page.route('**/*.js', (route) => loading.then(() => route.continue()));
  await page.evaluate("__mivoraOpen('/about')");
  // The note's answer arrives after the user has asked for the other page. The note may show
  // meanwhile, but it may not take the address or the screen for good.
  answer();
  await page.getByRole('heading', { name: 'TODO Paint the hull' }).waitFor();
  load();
  await page.getByRole('heading', { name: 'About' }).waitFor();
  expect(page.url()).toMatch(/\/about$/);
});
