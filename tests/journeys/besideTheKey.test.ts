/*
 * Presses the words and pictures that stand next to a button, not the button itself, and checks
 * that the effect is the button's own. One page runs through the start page, the digests, the
 * media page and the menu in a single sequence. An effect is read either from the requests the
 * server has received or from what the page shows next. Later steps build on earlier ones, so
 * their order matters.
 */
import { expect, test } from 'vitest';
import { sampleThread } from '../server/fixtures';
import { alerts } from '../server/subjects/lists/alerts';
import { music } from '../server/subjects/music/player';
import { sampleSongs } from '../server/subjects/music/sampleTracks';
import { go, openPaired, startServer } from './driver';

test('the words and pictures beside a key do what the key does', async () => {
  const asks = sampleThread('Pages');
  const options = [{ n: 1, label: 'Bergen' }];
  asks.ask({ key: 'k1', kind: 'question', questions: [{ question: 'Which harbour?', options }] });
  const tides = sampleThread('Tides', [], { recap: { text: 'The tables are done.' } });
  // Twenty sentences make this recap long enough to be folded. A press on it unfolds it, while a
  // press on the short recap of Tides opens a thread.
  const long = sampleThread('Ledger', [], { recap: { text: 'Rounds tax by line. '.repeat(20) } });
  const steward = sampleThread('Steward', [], { project: 'steward', cwd: '/home/ada/agents/steward' });
  const server = await startServer([asks, tides, long, steward]);
  server.state(alerts).digests = [{ id: 'd', n: 1, title: 'Morning', speech: { id: 7 } }];
  server.state(music).player.load(sampleSongs);
  // So high that no bar lies over a row.
  const page = await openPaired(server, '/', { viewport: { width: 390, height: 1_600 } });
  // With `force`, the mouse presses whatever lies over the middle.
  const press = (selector: string, text = '') =>
    page.locator(selector).filter({ hasText: text }).click({ force: true });
  const key = (name: string | RegExp) => page.getByRole('button', { name });

  await press('.dash-title', 'Morning');
  await expect.poll(() => server.seen('/speech/ctl').length).toBe(1);
  await press('.own-words > span');
  await page.locator('.own-words textarea:focus').waitFor();
  await press('.dash-text', 'Rounds tax');
  await page.locator('.recap-text [aria-expanded=true]').waitFor();
  await press('.dash-text', 'The tables are done.');
  await page.waitForURL(/\/t\//);

  await go(page, '/digests');
  await press('.dash-title', 'Morning');
  // Requests add up over the whole test: the press on the start page made the first, this one
  // makes the second.
  await expect.poll(() => server.seen('/speech/ctl').length).toBe(2);

  await go(page, '/media');
  await press('.key-caption', 'Like');
  await key(/^Liked/).waitFor();
  await page.getByRole('group', { name: 'Lists' }).getByRole('button', { name: 'Music' }).click();
  await press('.mini-cover');
  // The song was liked two steps earlier, so the key to wait for is Liked again.
  await key(/^Liked/).waitFor();

  await key('Menu').click();
  for (const list of ['Projects', 'Agents']) {
    await press('h2', list);
    await key(`Hide ${list}`).waitFor();
  }
});
