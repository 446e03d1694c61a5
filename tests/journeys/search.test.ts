/*
 * Journeys through the search page, from typing a query to opening a hit and coming back.
 * openSearch sets up most of them with one thread of 70 matching messages, which arrive 30 at a
 * time. Requests are often held at the server, so that a test can look at the page between a
 * question and its answer, and lastQuery tells what was asked last. The remaining tests cover the
 * filter for drafts and the composing of a query by an assistant.
 */
import type { Locator } from 'playwright';
import { expect, test } from 'vitest';
import { nowSeconds } from '~/lib/time';
import { numberedMessages, sampleThread } from '../server/fixtures';
import { lists } from '../server/subjects/lists/lists';
import { searchExtras } from '../server/subjects/lists/searchExtras';
import { openPaired, startServer } from './driver';

/**
 * Tells whether the line can really be seen, not just whether it is in the document. It takes the
 * point 20 px from the left edge at half the height: a line at x 10, y 100 with height 40 is
 * tested at (30, 120). A point outside the window yields null and one under an overlay yields
 * another element, so both give false.
 */
const isInSight = (line: Locator) =>
  line.evaluate((element) => {
    const { x, y, height } = element.getBoundingClientRect();
    return element.contains(document.elementFromPoint(x + 20, y + height / 2));
  });

async function openSearch(query = '') {
  const messages = numberedMessages(70, (at) => `Gauge reading ${at + 1}`);
  const server = await startServer([sampleThread('Tides', messages)]);
  const page = await openPaired(server, `/find${query}`);
  // Before the first search there is no query, and the result is an empty object, so it can be
  // polled from the start.
  const lastQuery = () => Object.fromEntries(new URLSearchParams(server.seen('/search').at(-1)?.query));
  const hits = page.getByRole('region', { name: 'Messages' }).getByRole('listitem');
  return { server, page, box: page.getByRole('searchbox'), hits, lastQuery };
}

test('a search lives in one history entry, opens its hit, and is there again on return', async () => {
  const { server, page, box, hits } = await openSearch();
  // Taken before any typing, so that the later comparison shows that neither the words nor the
  // sort order added a history entry.
  const entries = await page.evaluate(() => history.length);
  await page.locator('input:focus').waitFor();
  await box.fill('g');
  await page.getByText('Keep typing…').waitFor();
  await box.fill('gauge 68');
  await page.getByRole('button', { name: /^Sort/ }).click();
  await page.getByRole('menuitemradio', { name: 'Oldest first' }).click();
  await page.waitForURL(/\/find\?q=gauge%2068&sort=oldest$/);
  expect(await page.evaluate(() => history.length)).toBe(entries);

  await hits.getByText('68').click();
  await page.waitForURL(/\/t\//);
  // With the answer held, the hits seen after going back must come from what the page kept.
  const release = server.hold('/search');
  await page.goBack();
  await hits.first().waitFor();
  release();
  // Clearing the box brings up earlier searches, among them the one just made.
  await page.getByRole('button', { name: 'Clear', exact: true }).click();
  await page.getByRole('button', { name: 'gauge 68' }).waitFor();
});

test('what was found stays until the answer to new words, which begins at the top', async () => {
  const { server, page, hits, lastQuery } = await openSearch('?q=gauge');
  const box = page.getByRole('searchbox');
  // The button stands below the hits, so bringing it into view moves the first hit away from the
  // top.
  const scrollToEnd = () => page.getByRole('button', { name: 'More', exact: true }).scrollIntoViewIfNeeded();
  await scrollToEnd();
  const release = server.hold('/search');
  await box.fill('reading 1');
  await expect.poll(lastQuery).toMatchObject({ q: 'reading 1' });
  // The new question has reached the server but has no answer yet, so the 30 earlier hits must
  // still stand.
  expect(await hits.count()).toBe(30);
  release();
  // The exact match rules out 10 or 21, so this waits for the answer to the new words.
  await expect.poll(() => hits.first().getByText('1', { exact: true }).count()).toBe(1);
  await expect.poll(() => isInSight(hits.first())).toBe(true);

  await box.fill('gauge');
  await scrollToEnd();
  // Nine failures in a row keep a repeated request from quickly getting a good answer and hiding
  // the error.
  server.faults.push({ path: '/search', times: 9, do: 500, body: { error: 'index broken' } });
  await box.fill('backup');
  await expect.poll(() => isInSight(page.getByText('index broken'))).toBe(true);
  expect(await hits.count()).toBe(30);
});

test('“More” continues the translated query, and is dropped when a choice changes meanwhile', async () => {
  const { server, page, box, hits, lastQuery } = await openSearch();
  await box.fill('what about the gauge');
  await box.press('Enter');
  await page.getByTestId('search-translated').waitFor();
  const more = page.getByRole('button', { name: 'More', exact: true });
  await more.click();
  await expect.poll(() => hits.count()).toBe(60);
  // The second page asks for the translated word and not for the sentence in the box, and starts
  // after the 30 hits already there.
  expect(lastQuery()).toEqual({ q: 'gauge', before: '30' });

  // The same hits are there after a look at one of them, and after a reload.
  await hits.nth(45).click();
  await page.waitForURL(/\/t\//);
  await page.goBack();
  await expect.poll(() => hits.count()).toBeGreaterThanOrEqual(60);
  await page.reload();
  await page.getByTestId('search-translated').waitFor();
  await expect.poll(() => hits.count()).toBeGreaterThanOrEqual(60);

  // A question that is picked again is still one.
  await page.getByRole('button', { name: 'Clear', exact: true }).click();
  await page.getByRole('button', { name: 'what about the gauge' }).click();
  await page.getByTestId('search-translated').waitFor();

  await box.fill('gauge');
  await expect.poll(() => hits.count()).toBe(30);
  await more.click();
  await expect.poll(() => hits.count()).toBe(60);
  // The third page is held on its way while the filter changes. If its late answer were added, the
  // count would not settle at 30 and hits from the agent could appear.
  const release = server.hold('/search');
  await more.click();
  await expect.poll(lastQuery).toMatchObject({ before: '60' });
  await page.getByRole('button', { name: /^Show/ }).click();
  await page.getByRole('menuitemradio', { name: 'Me', exact: true }).click();
  release();
  await expect.poll(() => hits.count()).toBe(30);
  expect(await hits.getByText('Agent').count()).toBe(0);
});

test('“Drafts” finds a thread of any age', async () => {
  const now = nowSeconds();
  // Thread and draft are 180 and 170 days old, far beyond the 30 days set as historySeconds below,
  // so the recent history alone would not bring the thread up.
  const old = sampleThread('Old gauge', [], { at: now - 180 * 86_400, live: false, draft_at: now - 170 * 86_400 });
  const server = await startServer([old, sampleThread('New gauge')]);
  server.state(lists).historySeconds = 30 * 86_400;
  const page = await openPaired(server, '/find?q=gauge');
  await page.getByText('New gauge').waitFor();
  await page.getByRole('button', { name: /^Show/ }).click();
  await page.getByRole('menuitemradio', { name: 'Drafts', exact: true }).click();
  await page.getByText('New gauge').waitFor({ state: 'detached' });
  await page.getByText('Old gauge').waitFor();
});

test('“Write it for me” sends each note with its try, survives a failure and an empty answer, and fills the box', async () => {
  const { server, page, box } = await openSearch('?q=the%20gauge');
  const part = (name: string) => page.getByTestId(`search-compose-${name}`);
  await part('open').click();
  await part('go').click();
  await part('again').click();
  await page.keyboard.type('only reading');
  server.state(searchExtras).hasAssistant = false;
  await page.keyboard.press('Enter');
  await part('error').getByText('No assistant answered').waitFor();
  server.state(searchExtras).hasAssistant = true;
  // An answer of nothing but a space counts as no answer and has to show its own error.
  server.answers['POST /search/compose'] = { q: ' ' };
  await part('go').click();
  await part('error').getByText('That could not be written just now.').waitFor();
  delete server.answers['POST /search/compose'];
  await part('go').click();
  await part('use').click();

  const retry = { ask: 'the gauge', tried: [{ q: 'gauge', note: 'only reading' }] };
  const asked = server.seen('/search/compose').map(({ body }) => body);
  // Four requests: the first press had no earlier try, and the next three repeat the same try and
  // note. Neither the missing assistant nor the blank answer adds a try of its own or loses the
  // note.
  expect(asked).toEqual([{ ...retry, tried: [] }, retry, retry, retry]);
  // Combining the box with :focus checks two things at once: the text was filled in, and the box
  // has the focus.
  await expect.poll(() => box.and(page.locator(':focus')).inputValue()).toBe('gauge reading');
});
