/*
 * Journeys for changes that the server refuses after the user has left the page where they were
 * made. A table gives one change per row, and a single test runs them in turn through the same
 * steps: open the page, hold the request, press, leave, let the refusal through, and follow the
 * line back. A second test takes the speech switch alone through a reload and a second press. Both
 * start from a server that is filled with everything the table needs.
 */
import { expect, test } from 'vitest';
import { numberedMessages, sampleThread } from '../server/fixtures';
import type { StandIn } from '../server/StandIn';
import { writeTasks } from '../server/subjects/documents/orgFiles';
import { language } from '../server/subjects/settings/language';
import { personal } from '../server/subjects/settings/personal';
import { voices } from '../server/subjects/speech/voices';
import { go, openPaired, type Page, say, startServer, threadPath } from './driver';

/**
 * Shared by the table and the server: the paths in changes are worked out from this thread when
 * the module loads, so startWithAll has to serve the same one.
 */
const thread = sampleThread('Tides', numberedMessages(4));

interface Change {
  /**
   * Path that is opened first. The button in the line must lead back to exactly this pathname.
   */
  page: string;
  /** What is on the page once it can be pressed. */
  shows: string;
  /**
   * Makes the change and resolves once the presses are done, without waiting for the server, whose
   * answer is being held.
   */
  press: (page: Page) => Promise<unknown>;
  /** The request that the server refuses. */
  request: string;
  /** What the line names. */
  names: string | RegExp;
}

/** One for each tool that runs changes. */
const changes: Change[] = [
  {
    page: '/',
    shows: '[role=checkbox]',
    press: (page) => page.getByRole('checkbox', { name: 'Mark done: Paint the boat' }).click(),
    request: '/org/state',
    names: /Paint the boat/,
  },
  {
    page: threadPath(thread),
    shows: '[data-testid=reply-react]',
    press: async (page) => {
      await page.getByTestId('reply-react').last().click();
      await page.getByRole('dialog').getByRole('button', { name: '👍' }).first().click();
    },
    request: '/session/react',
    names: /Tides/,
  },
  {
    page: '/threads',
    shows: '.thread-row',
    press: async (page) => {
      await page.locator('.thread-row', { hasText: 'Tides' }).click({ button: 'right' });
      await page.getByRole('dialog').getByText('Exit & archive', { exact: true }).click();
    },
    request: '/session/archive',
    names: /^Tides · Exit & archive: /,
  },
  {
    page: threadPath(thread),
    shows: '[data-testid=reply-react]',
    press: async (page) => {
      await page.getByTestId('reply-more').last().click();
      await page.getByText('Save as a note').click();
    },
    request: '/org/capture',
    names: /Save as a note/,
  },
  {
    page: threadPath(thread),
    shows: '[data-testid=reply-react]',
    press: async (page) => {
      // Sending a message first starts a turn, which gives the Stop button something to stop.
      await say(page, 'Delete the tables');
      await page.getByRole('button', { name: 'Stop', exact: true }).first().click();
    },
    request: '/session/stop',
    names: /Tides/,
  },
  {
    page: '/settings/speech',
    shows: '#thinking [role=switch]',
    press: (page) => page.locator('#thinking').getByRole('switch').click(),
    request: '/speech/thinking',
    names: /^Read thinking aloud by default: /,
  },
];

/** Goes to another page as a link does, without a reload. */
async function goOn(page: Page): Promise<void> {
  await page.evaluate(() => {
    // pushState by itself fires no popstate event, so one is dispatched by hand to let the app's
    // router notice the new address.
    history.pushState(null, '', '/about');
    dispatchEvent(new PopStateEvent('popstate'));
  });
  await page.getByTestId('server').waitFor();
}

async function startWithAll(): Promise<StandIn> {
  const server = await startServer([thread]);
  language.samples?.(server.state(language), server);
  voices.samples?.(server.state(voices), server);
  personal.samples?.(server.state(personal), server);
  server.wordMs = 60_000;
  server.features.org = true;
  writeTasks(server, [{ title: 'Paint the boat', state: 'NEXT', inDays: 0 }]);
  return server;
}

test('what the server refuses after its page was left is told where the user is, and leads back', async () => {
  const server = await startWithAll();
  const page = await openPaired(server);
  for (const { page: path, shows, press, request, names } of changes) {
    await go(page, path);
    // What the page reads must not wait with the change.
    await page.locator(shows).last().waitFor();
    // The fault applies once, so the refusal hits this press and leaves nothing behind for the
    // next row of the table.
    server.faults = [{ path: request, method: 'POST', times: 1, do: 500 }];
    // The hold has to be in place before the press; otherwise the refusal could arrive while the
    // user is still on the page.
    const refuse = server.hold(request);
    await press(page);
    // Leaving is allowed only once the request has reached the server, so that it is a refusal
    // that comes late and not a change that was never sent.
    await expect.poll(() => server.seen(request, 'POST').length).toBeGreaterThan(0);
    await goOn(page);
    refuse();
    const line = page.getByTestId('late-news');
    await line.getByText(names).waitFor();
    await line.getByRole('button').first().click();
    await expect.poll(() => new URL(page.url()).pathname).toBe(path);
  }
});

test('the line of a refusal survives a reload, and goes when the same switch is pressed again', async () => {
  const server = await startWithAll();
  const page = await openPaired(server, '/settings/speech');
  const thinking = page.locator('#thinking').getByRole('switch');
  await thinking.waitFor();
  server.faults = [{ path: '/speech/thinking', method: 'POST', times: 1, do: 500 }];
  const refuse = server.hold('/speech/thinking');
  await thinking.click();
  await expect.poll(() => server.seen('/speech/thinking', 'POST').length).toBe(1);
  await goOn(page);
  refuse();
  const line = page.getByTestId('late-news');
  await line.waitFor();
  await page.reload();
  await line.waitFor();
  // goOn added a history entry, and the reload kept it, so one step back is the speech settings
  // page.
  await page.goBack();
  // The single fault is used up by now, so this press succeeds, and that success is what clears
  // the line.
  await thinking.click();
  await line.waitFor({ state: 'detached' });
});
