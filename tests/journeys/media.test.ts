/*
 * Checks the media page against a server that runs in the test, so each test can set the player's
 * state directly, hold back an answer or make an action fail. Most tests start from a loaded
 * player, press keys as a user would, and then compare what the page shows with the requests the
 * server has seen. Holding an answer is how they look at the time between a press and its result.
 * The rest covers what surrounds the player: speech, outputs, other screens and questions to the
 * agent.
 */
import { expect, test } from 'vitest';
import { numberedMessages, sampleThread } from '../server/fixtures';
import { HttpError } from '../server/http/answers';
import { message } from '../server/SampleThread';
import type { StandIn } from '../server/StandIn';
import { devices } from '../server/subjects/devices/devices';
import { music } from '../server/subjects/music/player';
import { sampleMixes, sampleSongs } from '../server/subjects/music/sampleTracks';
import { audioOutputs } from '../server/subjects/speech/outputs';
import { readAloud, speech } from '../server/subjects/speech/speech';
import { go, openPaired, type Page, say, startServer } from './driver';

async function openPlayer(tracks = sampleSongs) {
  const thread = sampleThread('Tides', numberedMessages(2));
  const server = await startServer([thread]);
  const { known, player } = server.state(music);
  // The sample songs are made known whichever tracks are loaded, and all before the page opens, so
  // its first answer already has them.
  for (const track of sampleSongs) known.set(track.uri, track);
  player.load(tracks);
  const page = await openPaired(server, '/media');
  await page.getByTestId('media-time').waitFor();
  return { server, page, thread };
}

/**
 * Drops the changed_at field from each body, so that tests can compare the rest exactly.
 */
const sent = (server: StandIn, path = '/music') =>
  server.seen(path, 'POST').map(({ body: { changed_at: _, ...body } }) => body);
/**
 * The exact match keeps "Like" from finding "Liked" too. It has no effect on a regular expression.
 */
const key = (page: Page, name: string | RegExp) => page.getByRole('button', { name, exact: true });
const storedTab = (page: Page) => page.evaluate(() => localStorage.getItem('mivora.media.kind'));

test('a stored tab that the server lacks is given up only once the player has answered', async () => {
  const server = await startServer();
  const page = await openPaired(server);
  await page.evaluate(() => localStorage.setItem('mivora.media.kind', 'practice'));
  // The practice list fails while the player's answer is held. The failure alone must not cost the
  // user their stored tab, as the check before the release shows.
  server.faults.push({ path: '/practice', times: 9, do: 500 });
  const release = server.hold('/music');
  // The wait for the response is set up together with the navigation, because a quick answer could
  // otherwise be missed.
  await Promise.all([page.waitForResponse(/\/practice$/), go(page, '/media')]);
  await page.getByText('Loading…').first().waitFor();
  expect(await storedTab(page)).toBe('practice');

  release();
  await page.getByText('Nothing playing').waitFor();
  await expect.poll(() => storedTab(page)).toBe('now');
});

test('a tab chosen on the page stays after Back and a reload, whatever the menu had opened', async () => {
  const { page } = await openPlayer();
  await key(page, 'Menu').click();
  await page.locator('.menu-media').getByRole('button', { name: 'Music' }).click();
  const tabs = page.locator('.media-top').getByRole('group', { name: 'Lists' });
  const chosen = () => tabs.locator('[aria-pressed=true]').allTextContents();
  await expect.poll(chosen).toEqual(['Music']);
  await tabs.getByRole('button', { name: 'Podcasts' }).click();

  // Puts a third tab into storage, so that neither Back nor the reload can pass by reading the tab
  // from there.
  await page.evaluate(() => localStorage.setItem('mivora.media.kind', 'book'));
  await go(page, '/chats');
  await page.goBack();
  await expect.poll(chosen).toEqual(['Podcasts']);
  await page.reload();
  await expect.poll(chosen).toEqual(['Podcasts']);
});

test('an action without an answer frees the keys after 5 s, and says why until the answer comes', async () => {
  const { server, page } = await openPlayer();
  await page.clock.install();
  const release = server.hold('/music');
  await key(page, 'Pause music').click();
  // The key changes its name before the answer comes, while Stop is locked. After 5 s Stop is free
  // again although the request is still open, and the late answer takes the note away.
  await key(page, 'Play music').waitFor();
  expect(await key(page, 'Stop').isDisabled()).toBe(true);
  await page.clock.fastForward(5_000);
  const note = page.getByTestId('media-error');
  await note.getByText(/is slow to answer/).waitFor();
  expect(await key(page, 'Stop').isDisabled()).toBe(false);
  release();
  await note.waitFor({ state: 'detached' });
  await key(page, 'Play music').waitFor();
});

test('a key that waits for its answer keeps the focus, and a second Enter presses it again only after that', async () => {
  const { server, page } = await openPlayer();
  const release = server.hold('/music');
  await key(page, 'Pause music').focus();
  await page.keyboard.press('Enter');
  await key(page, 'Play music').waitFor();
  // This Enter falls while the pause is unanswered and must send nothing. The focus is never set
  // again, so the third Enter reaches the key only if it has kept it. The two requests at the end
  // prove both.
  await page.keyboard.press('Enter');
  release();
  await expect.poll(() => key(page, 'Play music').isEnabled()).toBe(true);
  await page.keyboard.press('Enter');
  await key(page, 'Pause music').waitFor();
  expect(sent(server)).toEqual([{ action: 'pause' }, { action: 'resume' }]);
});

test('a vote in the About sheet and one on the Now tab are the same vote', async () => {
  const { server, page } = await openPlayer();
  const about = page.getByTestId('media-about');
  await page.getByTestId('now-title-about').click();
  await about.getByRole('button', { name: 'Like' }).click();
  await about.getByRole('button', { name: /^Liked/ }).waitFor();
  expect(sent(server)).toMatchObject([{ action: 'like', uri: expect.any(String) }]);

  await key(page, 'Done').click();
  // Pressing a given vote takes it back, and the next press gives it again. The sheet then has to
  // show this vote, and its removal there has to reach the Now tab.
  await key(page, /^Liked/).click();
  await key(page, 'Like').click();
  await key(page, /^Liked/).waitFor();
  await page.getByTestId('now-title-about').click();
  await about.getByRole('button', { name: 'Not this' }).click();
  await about.getByRole('button', { name: 'Like', exact: true }).waitFor();
  await key(page, 'Done').click();
  await key(page, 'Like').waitFor();
});

test('a song inside a mix is voted on with its start, and the whole mix without', async () => {
  const { server, page } = await openPlayer(sampleMixes);
  const { uri, title } = sampleMixes[0] ?? {};
  await page
    .getByTestId('now-tracks')
    .getByRole('button', { name: /Slack Tide/ })
    .click();
  // The song starts 312 s into the mix, which is 5:12. The pattern accepts 5:10 to 5:19, since the
  // time runs on while the test looks.
  await expect.poll(() => page.getByTestId('media-time').textContent()).toMatch(/^5:1\d/);
  await page.getByTestId('now-title-about').click();
  await page
    .getByTestId('media-about-keys')
    .getByRole('button', { name: /more often/i })
    .click();
  await page.getByText('Up 1').waitFor();
  // From here the vote is for the mix as a whole: the like carries the same uri and title as the
  // step before, but no start.
  await key(page, 'Whole mix').click();
  await page.getByTestId('media-about-keys').getByRole('button', { name: 'Like' }).click();
  await expect
    .poll(() => sent(server))
    .toEqual([
      { action: 'seek', to: 312 },
      { action: 'rotation', uri, title, step: 1, start: 312 },
      { action: 'like', uri, title },
    ]);
});

test('a failed step stops the rotation dial', async () => {
  const { server, page } = await openPlayer();
  const dial = page.getByTestId('now-rotation');
  await dial.hover();
  const { x = 0, y = 0 } = (await dial.boundingBox()) ?? {};
  // Replaces the action on the running server. The error's text is what the page must pass on to
  // the user.
  server.state(music).actions.rotation = () => {
    throw new HttpError(409, 'the radio is busy');
  };
  await page.mouse.down();
  // Pulls from the dial's middle to 112 px above its top edge and holds nothing back. Once the
  // first step has failed, no other may follow, so a single request is expected.
  await page.mouse.move(x, y - 112);
  await page.mouse.up();
  await page.getByText('That did not work: the radio is busy').waitFor();
  await expect.poll(() => dial.getAttribute('aria-disabled')).toBe('false');
  expect(sent(server)).toEqual([{ action: 'rotation', step: 1, uri: expect.any(String) }]);
});

test('choosing an output moves what plays, and only that; a volume is sent once it rests', async () => {
  const { server, page } = await openPlayer();
  server.state(audioOutputs).options.push({ name: 'desk', label: 'Desk', available: true });
  server.state(audioOutputs).chosen.set('music', 'desk');
  server.state(music).rooms?.push({ id: 'shed', label: 'Shed', on: true, volume: 20, connected: true });
  // The desk and the shed were added after the page had opened, so it is loaded again to learn of
  // them.
  await page.reload();
  await key(page, 'Plays on Desk').click();
  await key(page, 'Back to the default').click();
  // Going back to the default takes two requests: a null target for the music channel, and a move
  // that carries over what is playing.
  await expect.poll(() => sent(server)).toEqual([{ action: 'move' }]);
  expect(sent(server, '/audio/target')).toEqual([{ channel: 'music', target: null }]);
  expect(await page.getByRole('radio', { checked: true }).count()).toBe(0);

  await key(page, 'Done').click();
  await key(page, 'Stop').click();
  await page.getByText('Plays on Phone').click();
  await page.getByRole('radio', { name: 'Desk' }).click();
  await page.getByRole('slider', { name: /Shed/ }).fill('60');
  await key(page, 'Done').click();
  // The first request, the earlier move, is left out. With the music stopped, choosing the desk
  // adds no second move, and the slider sends one volume for the room.
  await expect
    .poll(() => sent(server).slice(1))
    .toEqual([{ action: 'stop' }, { action: 'room', id: 'shed', volume: 60 }]);
});

test('the choice of the music holds for one reply', async () => {
  const { server, page, thread } = await openPlayer();
  const reading = server.state(speech);
  // Adds a reply to the thread, starts to read it and pauses at once, so that its sentence stays
  // on the page long enough to be found.
  const read = (text: string) => {
    readAloud(reading, thread, thread.say(message('assistant', text)));
    reading.reader.setPaused(true);
  };
  read('High water is at noon. Low water follows at six.');
  // Sentences count from 0, so this is "Low water follows at six."
  reading.reader.goTo(1);
  reading.reader.setPaused(true);
  await page.getByTestId('reply-sentence').getByText('Low water follows at six.').waitFor({ timeout: 20_000 });
  await key(page, 'Show the music').click();
  await page.getByTestId('media-time').waitFor();
  // The choice is stored for the session together with something that starts with a digit, so it
  // can be told apart from a choice made for another reply.
  expect(await page.evaluate(() => sessionStorage.getItem('mivora.media.musicFor'))).toMatch(
    new RegExp(`^${thread.row.session}\\|\\d`),
  );

  reading.reader.finish();
  // A new reply in the same thread shows its sentence again without a press, because the choice
  // belonged to the one before.
  read('The ferry is on time.');
  await page.getByTestId('reply-sentence').getByText('The ferry is on time.').waitFor({ timeout: 20_000 });
});

test('the channel page plays a popular song, says why one is held, and leads to albums', async () => {
  const { server, page } = await openPlayer();
  await key(page, /The Harbour Lights.s channel/).click();
  await key(page, 'Add Slack Tide to the queue').click();
  await page.getByText('Added to the queue: Slack Tide').waitFor();
  // The popular song goes out as an artist and a title to look for, not as a uri.
  expect(sent(server)).toEqual([{ action: 'add', find: { artist: 'The Harbour Lights', title: 'Slack Tide' } }]);

  // Set on the server without telling the page, which learns the reason only when it tries to
  // play.
  server.state(music).held = 'a call is running';
  await key(page, 'Tour Diary, Week One').click();
  await page.getByText('Held: a call is running').waitFor();

  await key(page, 'All releases on MusicBrainz').click();
  await page.getByTestId('brainz-sheet').getByRole('button', { name: 'Low Water' }).click();
  await key(page, 'Play album').click();
  await page.getByText('Playing Low Water; the rest is being queued.').waitFor();
});

test('Now playing is shown on another screen, and a device that may not follow is told so', async () => {
  const { server, page } = await openPlayer();
  server.state(devices).add({ id: 'tv', name: 'TV', kind: 'tv' });
  await page.getByTestId('show-on').click();
  await key(page, 'TV').waitFor();
  await key(page, 'Done').click();
  // The list that this opening asks for is answered after the choice, and does not know of it.
  const answerList = server.hold('/devices/stage');
  await page.getByTestId('show-on').click();
  await expect.poll(() => server.seen('/devices/stage', 'GET').length).toBeGreaterThan(2);
  // The choice goes to the same path as the list, and its sheet has to close while that list is
  // still unanswered. Only then is the old list let through, and it must not undo the choice.
  server.hold('/devices/stage')();
  await key(page, 'TV').click();
  await page.getByTestId('show-on-screens').waitFor({ state: 'detached' });
  answerList();
  // Within the 15 s after which the next list would mend it.
  await page.getByTestId('show-on-live').getByRole('button').click({ timeout: 10_000 });
  await expect.poll(() => sent(server, '/devices/stage').map((body) => body.stage)).toEqual(['on', 'off']);

  // The role changes on the server while the page is open, so the keys can still be pressed and
  // the refusal comes as an answer.
  server.role = 'member';
  await page.getByTestId('show-from').click();
  await key(page, 'TV').click();
  await page.getByText(/This device may not set that up/).waitFor();
});

test('a question from a list tells the agent what plays', async () => {
  const { server, page } = await openPlayer();
  await page.getByRole('group', { name: 'Lists' }).getByRole('button', { name: 'Chats' }).click();
  // Pauses the music, which is why the text sent to the agent says "Paused".
  await page.getByTestId('music-main-key').click();
  await key(page, 'Play music').waitFor();
  await say(page, 'Who sings this?');
  await page.waitForURL(/\/t\//);
  // What plays comes first, in brackets, and the user's own words follow unchanged after an empty
  // line.
  expect(server.seen('/ask', 'POST')[0]?.body.text).toMatch(
    /^\(From Mivora's Media tab\. Paused: .*Night Ferry.*Chats.*\n\nWho sings this\?$/,
  );
});
