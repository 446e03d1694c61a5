/*
 * These journeys look at the thread page as a whole: finding text, the header, background agents,
 * chats with people, and the way on to a new chat. Most set up the server's state first and open a
 * paired page on it afterwards, either with threads built on the spot or with the sample people
 * and agents. They then act as a user would and compare what is shown with the requests that the
 * server recorded. Several measure the page in the browser, because layout, scrolling, highlights
 * and hits by touch can't be read from its text.
 */
import { expect, test } from 'vitest';
import { numberedMessages, sampleThread } from '../server/fixtures';
import { addAgentSamples } from '../server/samples/threads/backgroundAgents';
import { addPeopleSamples } from '../server/samples/threads/people';
import { backgroundAgents, publishWork } from '../server/subjects/conversation/backgroundAgents';
import { contacts } from '../server/subjects/people/contacts';
import { rooms } from '../server/subjects/people/rooms';
import { go, openPaired, type Page, pairingPath, say, startServer, threadPath } from './driver';

async function pickFromMenu(page: Page, name: string): Promise<void> {
  await page.getByTestId('menu-key').click();
  await page.getByRole('menuitem', { name }).click();
}

/**
 * The samples are added and the agents' work is published before the page opens, so its first load
 * already has them.
 */
async function openSample(path: string) {
  const server = await startServer();
  addPeopleSamples(server.state(contacts), server);
  addAgentSamples(server.state(backgroundAgents), server);
  publishWork(server.state(backgroundAgents), server, 'accessibility');
  return { server, page: await openPaired(server, path) };
}

/**
 * Leaves out the query, so that a path compares equal even when the address names a server.
 */
const pathOf = (page: Page) => new URL(page.url()).pathname;

test('find fetches all pages, shows the newest hit highlighted, and wraps around', async () => {
  // Even positions are hits: of the positions 0 to 259 that makes 130, from "Foo 0" to "Foo 258".
  // They don't fit into one page of 100.
  const thread = sampleThread(
    'Long',
    numberedMessages(260, (at) => (at % 2 ? `Other ${at}` : `Foo ${at}`)),
  );
  const server = await startServer([thread]);
  const page = await openPaired(server, threadPath(thread));
  await pickFromMenu(page, 'Find…');
  const field = page.getByRole('searchbox', { name: 'Find in thread' });
  await field.fill('foo');
  await page.getByText('130 of 130').waitFor();
  const query = { q: 'foo', sort: 'oldest', memory: '0', session: thread.row.session, limit: '100' };
  const asked = server.seen('/search').map((request) => Object.fromEntries(new URLSearchParams(request.query)));
  // Two requests cover the 130 hits: the first brings 100, and the second starts after 100 and
  // brings the remaining 30. A page with fewer than 100 hits is the last, so no third request may
  // follow.
  expect(asked).toEqual([query, { ...query, after: '100' }]);

  // The highlight is made of ranges, not elements, so it can't be found by a locator. The ranges
  // are turned into their text inside the browser, because they can't be passed out of it. No
  // highlight gives an empty list.
  const highlighted = () =>
    page.evaluate(() =>
      [...(CSS.highlights.get('search-hit') ?? [])].map(({ startContainer }) => startContainer.nodeValue),
    );
  await expect.poll(highlighted).toEqual(['Foo 258']);
  // Hits are numbered from the oldest. Enter on number 130 therefore goes round to number 1, which
  // is "Foo 0".
  await field.press('Enter');
  await page.getByText('1 of 130').waitFor();
  await expect.poll(highlighted).toEqual(['Foo 0']);

  await field.press('Escape');
  await pickFromMenu(page, 'Find…');
  await page.getByRole('group', { name: 'Recent' }).getByText('foo').waitFor();
});

test('opening clears the unread mark once, and a sealed thread gives nothing away', async () => {
  const marks = { tags: ['secret'], muted: { until: null }, quiet: { until: null }, issue: { state: 'open' } };
  const thread = sampleThread('Plans', numberedMessages(2), { marked_unread: true, ...marks });
  const server = await startServer([thread]);
  const page = await openPaired(server, threadPath(thread));
  // Tags and badges are seen here first. Otherwise their absence after sealing would prove
  // nothing.
  await page.locator('.page[data-tags]').getByTestId('mute-badge').waitFor();
  await expect.poll(() => server.seen('/session/mark').length).toBe(1);
  // What the server hasn't answered before the page is loaded again is told again.
  await page.waitForFunction(() => !localStorage.getItem('mivora.chat.untoldReads')?.includes('session'));

  // Sealed directly on the server, so the page learns of it only by the reload.
  thread.sealed = true;
  await page.reload();
  await page.getByRole('heading', { name: 'Sealed thread' }).waitFor();
  const shown = page.locator('.msg, [data-tags], .thread-tags, [data-testid$="-badge"]');
  await expect.poll(() => shown.count()).toBe(0);
  // toMatchObject also compares the length of a list, so this shows that neither the reload nor
  // the sealed view told the server again.
  expect(server.seen('/session/mark').map(({ body }) => body)).toMatchObject([
    { session: thread.row.session, unread: false },
  ]);
  await say(page, 'Hello');
  await page.getByText('Hello').waitFor();
  await page.getByRole('button', { name: 'Unseal' }).waitFor();
});

test('the folded header shortens a long title between words, and stays folded', async () => {
  const title = 'Accessibility pass over the booking site, the tide charts and the members’ area before the release';
  const thread = sampleThread(title, numberedMessages(2));
  const page = await openPaired(await startServer([thread]), threadPath(thread));
  await page.getByText(title).waitFor();
  await page.getByTestId('labels-toggle').click();
  await page.reload();
  // The key keeps the full title as its accessible name, though the text it shows is cut.
  const key = page.getByRole('button', { name: title });
  await expect.poll(() => key.innerText()).toMatch(/…$/);
  // Without its ellipsis, the shown text must begin the title and be followed there by a space, or
  // by a comma and a space. "Accessibility pass" would do, "Accessibility pa" would not. The title
  // has no characters that are special in a pattern, so it needs no escaping.
  expect(title).toMatch(new RegExp(`^${(await key.innerText()).slice(0, -1)},? `));
  expect(await page.getByTestId('thread-section-bar').count()).toBe(0);
});

test('a background agent is opened, written to and stopped; a task that cannot be stopped stays', async () => {
  const { server, page } = await openSample('/t/accessibility');
  const command = page.getByTestId('bg-task').filter({ hasText: 'test:e2e' });
  // Refuses the first stop only. The task has to stay with its error, and the same button must
  // work the second time.
  server.faults = [{ path: '/threads/accessibility/tasks/e2e/stop', times: 1, do: 500 }];
  await command.getByRole('button').click();
  await command.getByTestId('bg-task-error').waitFor();
  await command.getByRole('button').click();
  await command.waitFor({ state: 'detached' });

  await page.getByRole('button', { name: 'Background agents' }).click();
  await page.getByRole('link', { name: 'Label every form field' }).click();
  await page.getByTestId('agent-task').waitFor();
  // The task has its own place on the page, so its wording must not be repeated in the log.
  expect(await page.getByRole('log').innerText()).not.toContain('Give every form field');
  const box = page.getByRole('textbox', { name: 'Message this agent' });
  await box.fill(' Skip the login form ');
  await box.press('Enter');
  await page.getByRole('log').getByText('Skip the login form').waitFor();
  expect(await box.inputValue()).toBe('');
  await page.getByTestId('agent-stop').click();
  await page.getByText('Stopped.', { exact: true }).waitFor();
  await page.getByTestId('agent-stop').waitFor({ state: 'detached' });
});

test('ten background agents leave the conversation its room, and their lists stay where they are scrolled to', async () => {
  const thread = sampleThread('Tides', numberedMessages(20));
  const { session } = thread.row;
  const server = await startServer([thread]);
  const run = { status: 'running', agent_type: 'general-purpose', steps: 3, started_at: thread.row.at };
  const agents = Array.from({ length: 10 }, (_, at) => ({
    run: { ...run, id: `a${at}`, description: `Look through part ${at}` },
    messages: [],
  }));
  // Both the work and its publishing come before the page is opened, so the ten agents are there
  // from the start.
  server.state(backgroundAgents).work.set(session, { agents, commands: [] });
  publishWork(server.state(backgroundAgents), server, session);
  thread.state = 'working';
  const page = await openPaired(server, threadPath(thread), { viewport: { width: 1280, height: 720 } });
  const tasks = page.getByTestId('bg-strip');
  await page.getByRole('button', { name: 'Background agents' }).click();
  await page.locator('.agents-body li').last().waitFor();
  // The height left for the conversation, from the top of the messages to the top of the footer.
  // If neither is there the result is 0, which fails the check.
  const text = () =>
    page.evaluate(() => {
      const [messages, footer] = ['.viewport', '.footer'].map((part) =>
        document.querySelector(part)?.getBoundingClientRect(),
      );
      return (footer?.top ?? 0) - (messages?.top ?? 0);
    });
  await expect.poll(text).toBeGreaterThan(200);

  // Scrolls to the very end and returns the position the browser really allowed, which is less
  // than the requested height.
  const scrolled = await tasks.evaluate((list) => {
    list.scrollTo(0, list.scrollHeight);
    return list.scrollTop;
  });
  // Four lines make the composer grow and one line makes it shrink again, which shifts the space
  // around the list.
  await page.locator('.composer textarea').fill('Wait\n\n\n');
  await page.locator('.composer textarea').fill('Wait');
  // The first value guards the second: a list too short to scroll would stay at 0 and match
  // without proving anything.
  expect([scrolled > 0, await tasks.evaluate((list) => list.scrollTop)]).toEqual([true, scrolled]);
});

test('a full context continues in a new chat on the server that was asked for the handoff note', async () => {
  const { server, page } = await openSample('/');
  // Pairs a second server, so that the page has two to choose from and the new chat could end up
  // on the wrong one.
  await go(page, pairingPath(await startServer([], { name: 'Boathouse', code: 'BOAT5678' })));
  await page.getByRole('button', { name: 'Pair', exact: true }).click();
  await page.waitForURL((url) => url.pathname === '/');
  await go(page, `/t/accessibility?server=${encodeURIComponent(server.base)}`);
  await page.getByTestId('context-meter').click();
  await page.getByRole('button', { name: 'Continue in a new chat' }).click();
  await expect.poll(() => pathOf(page)).toBe('/new');
  expect(new URL(page.url()).searchParams.get('server')).toBe(server.base);
  // The note's name carries the first eight letters of the session, "accessib" for
  // "accessibility".
  expect(server.seen('/reply')[0]?.body.text).toContain('~/.cache/mivora/handoff-accessib.md');
  // The text for the new chat travels in the state of the history entry, not in the address.
  expect(await page.evaluate(() => history.state.usr.carry.text)).toContain('(session accessibility)');
});

test('an unknown number becomes a contact, whose card leads back to the chat', async () => {
  const { page } = await openSample('/t/unknown-number');
  await page.getByRole('button', { name: 'Who is' }).click();
  await page.getByTestId('room-contact-add').click();
  await page.getByTestId('room-contact-name').fill('Sam Okoro');
  await page.getByTestId('room-contact-save').click();
  await page.getByTestId('person-chip').click();
  await page.getByTestId('person-card').click();
  await page.getByRole('heading', { name: 'Sam Okoro', exact: true }).waitFor();
  await page.getByTestId('text-way').click();
  // The contact's card leads to the chat that was already there, and doesn't start another with
  // the same number.
  await expect.poll(() => pathOf(page)).toBe('/t/unknown-number');
});

test('an agent that may not send only drafts, and the user’s own message takes the chat back', async () => {
  const { server, page } = await openSample('/t/mats');
  server
    .state(rooms)
    .agents.push({ id: 'juno', name: 'Juno', send: true }, { id: 'ledger', name: 'Ledger', send: false });
  await page.getByTestId('person-chip').waitFor();
  await pickFromMenu(page, 'Hand to…');
  // Sending is ticked first, and then an agent is chosen that may not send. The request must still
  // say draft, so the agent's own limit outweighs the tick.
  await page.getByTestId('delegate-send').check();
  await page.getByRole('radio', { name: 'Ledger' }).check();
  await page.getByTestId('delegate-go').click();
  const strip = page.getByText('Ledger is answering · drafts');
  await strip.waitFor();
  expect(server.seen('/room/delegate', 'POST')[0]?.body).toEqual({
    session: 'mats',
    agent: 'ledger',
    mode: 'draft',
    hours: 24,
  });

  const box = page.getByPlaceholder('Message Mats…');
  await box.fill('See you then.');
  // The user's own message ends the handover without a further step, which the vanishing strip
  // shows.
  await box.press('Control+Enter');
  await strip.waitFor({ state: 'detached' });
});

test('a tap where the full-screen key has faded from a phone is for the words there', async () => {
  const thread = sampleThread('Tides', numberedMessages(40));
  const server = await startServer([thread]);
  const page = await openPaired(server, threadPath(thread), { hasTouch: true });
  const enter = page.getByTestId('bars-enter');
  await enter.waitFor();
  // Measured while the key can still be seen. The point lies 20 pixels inside its top left corner
  // and stays the same after the key has faded.
  const box = await enter.boundingBox();
  const at = { x: (box?.x ?? 0) + 20, y: (box?.y ?? 0) + 20 };
  // Asks the browser which element a touch at that point would reach, which differs from whether
  // the key is in the document.
  const hitsKey = () =>
    page.evaluate(({ x, y }) => Boolean(document.elementFromPoint(x, y)?.closest('.bars-corner')), at);
  await expect.poll(hitsKey).toBe(false);
  await page.touchscreen.tap(at.x, at.y);
  await expect.poll(hitsKey).toBe(true);
  // The tap only brought the key back. Had it also pressed it, the page would have gone to full
  // screen.
  expect(await enter.count()).toBe(1);
});
