/*
 * Journeys with two paired servers, where a service or a person may belong to the server that is
 * not the current one. openWithTwo prepares both servers before pairing, and the tests then
 * compare the requests that each of them has seen, since the page alone can't prove where a change
 * went. Two tests also stop Boathouse, to see how Workbench stands in for it and what happens on
 * its return.
 */
import { expect, test } from 'vitest';
import type { StandIn } from '../server/StandIn';
import { writeTasks } from '../server/subjects/documents/orgFiles';
import { library } from '../server/subjects/library/library';
import { contacts } from '../server/subjects/people/contacts';
import { services } from '../server/subjects/serverAdmin/services';
import { go, openPaired, pairAlso, startServer } from './driver';

/** Two servers, of which Workbench is the current one. */
async function openWithTwo(prepare: (boathouse: StandIn, workbench: StandIn) => void) {
  const boathouse = await startServer([], { name: 'Boathouse', code: 'BOAT5678' });
  const workbench = await startServer();
  prepare(boathouse, workbench);
  // The order counts: the server that is paired last becomes the current one.
  const page = await openPaired(boathouse);
  await pairAlso(page, workbench);
  return { boathouse, workbench, page };
}

test('a task is ticked off on the server that it came from, which a failure names, and its stand-in is named, too', async () => {
  const { boathouse, workbench, page } = await openWithTwo((boathouse, workbench) => {
    for (const server of [boathouse, workbench]) {
      server.features.org = true;
      writeTasks(server, [{ title: `Paint the ${server.name}`, state: 'TODO', inDays: 0 }]);
    }
    workbench.features.services = true;
    // Workbench is current but takes its organiser from Boathouse. Each server's task carries its
    // own name, so the page reveals which one answered.
    workbench.state(services).chosen = { organiser: { base: boathouse.base, name: 'Boathouse' } };
  });
  const note = page.getByTestId('service-note');
  const done = (name: string) => page.getByRole('checkbox', { name: `Mark done: Paint the ${name}` });
  await go(page, '/organiser');
  await done('Boathouse').waitFor();
  // While the chosen server answers, there is nothing to explain, so no note is shown.
  expect(await note.count()).toBe(0);

  await boathouse.stop();
  await done('Boathouse').click();
  await page.getByText('Could not reach Boathouse').waitFor();
  // The tick was not accepted, so the task has to be back as open, and the current server must not
  // have received the change in its place.
  await done('Boathouse').waitFor();
  expect(workbench.seen('/org/state')).toEqual([]);

  await page.reload();
  await note.getByText('so it comes from Workbench for now').waitFor();
  await done('Workbench').click();
  await expect.poll(() => workbench.seen('/org/state').length).toBe(1);
});

test('a person belongs to the server of the list that they were found in, whatever another tab has chosen since', async () => {
  const networks = [{ id: 'signal', name: 'Signal' }];
  const { boathouse, workbench, page } = await openWithTwo((...servers) => {
    for (const server of servers) {
      server.state(contacts).contacts = [{ id: 'ann', name: `Ann of ${server.name}`, phones: ['+47 1'], networks }];
    }
  });
  await go(page, '/people');
  await page.getByText('Ann of Workbench').waitFor();
  const tab = await page.context().newPage();
  // Tabs of one context share their storage, so pairing here makes Boathouse the current server
  // while the first tab still shows the list from Workbench.
  await pairAlso(tab, boathouse);

  await page.getByText('Ann of Workbench').first().click();
  await page.getByRole('heading', { name: 'Ann of Workbench', exact: true }).waitFor();
  await page.getByTestId('text-way').click();
  await expect.poll(() => workbench.seen('/contacts/ann/text').some(({ method }) => method === 'POST')).toBe(true);
  // Both servers know a contact with the id ann, so a request to the wrong one would find a person
  // there and go unnoticed on the page.
  expect(boathouse.seen('/contacts/ann/text')).toEqual([]);
});

test('what is being typed on the media page, its tab and its place stay when their own server returns', async () => {
  const { boathouse, page } = await openWithTwo((...servers) => {
    for (const server of servers) library.samples?.(server.state(library), server);
    const [boathouse, workbench] = servers;
    workbench.features.services = true;
    workbench.state(services).chosen = { music: { base: boathouse.base, name: 'Boathouse' } };
  });
  await boathouse.stop();
  // Installed before the page is opened, so that its timers run on the clock that is moved on
  // later.
  await page.clock.install();
  // The low window makes the page long enough to scroll, which the comparison of places depends
  // on.
  await page.setViewportSize({ width: 390, height: 500 });
  await go(page, '/media');
  await page.getByRole('button', { name: 'Podcasts', exact: true }).first().click();
  const note = page.getByTestId('service-note');
  await note.waitFor();
  const link = page.getByRole('textbox', { name: /link/i });
  const find = page.getByPlaceholder('Find in podcasts');
  await link.fill('https://harbour.example/fe');
  await find.pressSequentially('ti');
  const placeOf = () => find.evaluate((box) => box.getBoundingClientRect().top);
  await page.evaluate(() => scrollBy(0, 60));
  const place = await placeOf();

  await boathouse.start();
  // Jumps a little more than a minute ahead, so that the app looks for the returned server without
  // a real wait.
  await page.clock.fastForward(61_000);
  await note.waitFor({ state: 'detached' });
  await expect.poll(() => boathouse.seen('/music/recent').length).toBeGreaterThan(0);
  await expect.poll(placeOf).toBeCloseTo(place, -1);
  // Goes to the focused field: "ti" becomes "tide" only if the find box survived the change of
  // server with its focus, while the unfinished link stays as it was.
  await page.keyboard.type('de');
  expect([await link.inputValue(), await find.inputValue()]).toEqual(['https://harbour.example/fe', 'tide']);
});
