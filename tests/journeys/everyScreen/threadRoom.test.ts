/*
 * Brings a thread into one state after another, such as a question in the dock or a running
 * player, and asks `crowded` for faults at five sizes of the page. The states share one page and
 * one server, but each has its own thread. The clock runs while a state is prepared and is then
 * paused, so that passing notes are still there at the last size. Faults are collected with the
 * state and the size in front, and compared with an empty list only at the end, so that one run
 * names them all.
 */
import { expect, test } from 'vitest';
import { numberedMessages, permission, question, sampleThread } from '../../server/fixtures';
import { samplePicture } from '../../server/media';
import { message, type SampleThread } from '../../server/SampleThread';
import type { StandIn } from '../../server/StandIn';
import { sampleServer } from '../../server/samples';
import { readAloud, speech } from '../../server/subjects/speech/speech';
import { go, longPress, openPaired, type Page, pauseClock, startForTest, threadPath } from '../driver';
import { installRecogniser } from '../fakeRecogniser';
import { crowded } from './crowded';

interface Size {
  width: number;
  height: number;
  /** The keyboard has taken the rest of the screen. */
  writing?: boolean;
  /**
   * Text size of the whole page in pixels. Without it the size is 15; with it, the fault is also
   * marked “in large text”.
   */
  textPx?: number;
}

/**
 * The widths go 390, 360, 390, 360, 360. Steps two to four therefore each fit the title anew, and
 * the third does so after the 25px text is undone. The last step keeps the width and only takes
 * height away, from 640 to 420.
 */
const sizes: Size[] = [
  // The title is fitted anew only when the width changes.
  { width: 390, height: 844 },
  { width: 360, height: 640, textPx: 25 },
  { width: 390, height: 460, writing: true },
  { width: 360, height: 640 },
  { width: 360, height: 420, writing: true },
];

interface Opened {
  page: Page;
  server: StandIn;
  thread: SampleThread;
}

/**
 * The result is awaited and then dropped, so a step may be synchronous or return the promise of
 * its last action.
 */
type Prepare = (opened: Opened) => unknown;

const eightLines = Array.from({ length: 8 }, (_, at) => `Line ${at + 1}`).join('\n');
const photo = { name: 'beach.png', mimeType: 'image/png', buffer: samplePicture('beach', 60, 40).data };
const table = { name: 'tides.csv', mimeType: 'text/csv', buffer: Buffer.from('high, low') };

const harbours = {
  key: 'harbours',
  kind: 'question',
  questions: [
    {
      question: 'Which harbour comes first?',
      options: ['Bergen', 'Ostend', 'Saint-Malo', 'Whitby'].map((label, at) => ({
        n: at + 1,
        label,
        description: 'Its tables are ready.',
      })),
    },
  ],
};

const boxOf = (page: Page) => page.locator('.composer textarea');
const writeEightLines: Prepare = ({ page }) => boxOf(page).fill(eightLines);

const replyWithFiles: Prepare = async ({ page }) => {
  await page.getByTestId('reply-more').last().click();
  await page.getByTestId('menu-reply').click();
  await page.getByTestId('attach-files-input').setInputFiles([photo, table]);
  // Two files give two chips, and `nth(1)` is the second, so both are there once this one shows.
  await page.locator('.composer .file-chips > li').nth(1).waitFor();
};

/**
 * Puts a message that is being read aloud in front of another step. That step starts only once the
 * player's key exists, so it meets a page that already has the player.
 */
const withPlayer =
  (prepare: Prepare = () => {}): Prepare =>
  async (opened) => {
    const { page, server, thread } = opened;
    const reply = thread.say(message('assistant', 'High water is at noon, and low water at six. '.repeat(30)));
    readAloud(server.state(speech), thread, reply);
    // It is enough that the key is in the page; it need not be visible.
    await page.getByTestId('main-key').first().waitFor({ state: 'attached' });
    await prepare(opened);
  };

const states: Record<string, Prepare> = {
  'a long title with tags and suggested replies': async ({ page, thread }) => {
    // These fields are changed on the server's own thread, and the reload below makes the page
    // fetch them.
    thread.row.tags = ['api', 'performance', 'tides', 'urgent'];
    const texts = ['Yes, fix the older tables', 'Commit this first', 'Show me the differences'];
    thread.more.suggestions = texts.map((text) => ({ text, source: 'agent' }));
    // Twelve times 40 characters make 480, cut to 450: eleven whole sentences and then “Find out
    // w”.
    thread.row.title = 'Find out why the tide tables are wrong. '.repeat(12).slice(0, 450);
    await page.reload();
    await page.getByTestId('reply-chip').first().waitFor();
  },
  'eight lines of text': writeEightLines,
  'a reply with files': replyWithFiles,
  'a question that arrives during a reply with files': async (opened) => {
    await replyWithFiles(opened);
    opened.thread.ask(question);
    await opened.page.locator('.ask-dock').waitFor();
  },
  'a permission': async ({ page, thread }) => {
    thread.ask(permission);
    await page.locator('.ask-dock').waitFor();
  },
  'hands-free with four options': async ({ page, thread }) => {
    await longPress(page.getByTestId('mic'));
    thread.ask(harbours);
    await page.locator('.ask-dock').waitFor();
    // It first waits for some seconds, in case the question is read aloud.
    const isListening = async () => {
      // Each poll jumps the page's clock one second ahead, so those seconds needn't pass in real
      // time.
      await page.clock.fastForward(1_000);
      return page.getByText('Say an option').isVisible();
    };
    await expect.poll(isListening).toBe(true);
  },
  'the player': withPlayer(),
  'the player and eight lines of text': withPlayer(writeEightLines),
  'the player and a reply with files': withPlayer(replyWithFiles),
  'the player and an answer in own words': withPlayer(async ({ page, thread }) => {
    thread.ask(harbours);
    // Filling waits for the box by itself, so no separate wait for the dock is needed.
    await page.locator('.ask-dock textarea').fill(eightLines);
  }),
  'the player and running agents': withPlayer(({ page }) => page.locator('.agents-head').click()),
  'the player and “Marked heard”': withPlayer(async ({ page, server, thread }) => {
    // A hold needs a view that stands still.
    server.state(speech).reader.setPaused(true);
    server.state(speech).replies.add(thread, thread.say(message('assistant', 'All is done.')), true);
    await longPress(page.locator('.msg-key.unheard').last());
    await page.getByTestId('heard-undo').waitFor();
  }),
  'the player and “Keep reading”': withPlayer(async ({ page }) => {
    await boxOf(page).fill('Wait a moment');
    await page.getByRole('button', { name: 'Send', exact: true }).click();
    await page.locator('.reading-popup').waitFor();
  }),
};

/**
 * The text size is set before the viewport, so that whatever a new width fits anew already has the
 * right text. A size without `textPx` goes back to 15 and inherits nothing from the step before.
 */
async function resize(page: Page, { width, height, writing, textPx = 15 }: Size): Promise<void> {
  await page.evaluate((px) => document.documentElement.style.setProperty('--text-size', `${px}px`), textPx);
  await page.setViewportSize({ width, height });
  const box = page.locator('.ask-dock textarea, .composer textarea').filter({ visible: true }).first();
  // `count` doesn't wait, whereas `focus` would wait for a box that may never come. Where no box
  // is visible, even a writing size only takes the focus away.
  if (writing && (await box.count())) await box.focus();
  else await page.evaluate(() => (document.activeElement as HTMLElement | null)?.blur());
}

/** What is still wrong once everything has found its place. Little time passes for the page, so that its notes stay. */
async function lastingFaults(page: Page): Promise<string[]> {
  let faults: string[] = [];
  // At most four rounds of 500 ms on the page's clock, so up to 2 seconds for a size and 10 for
  // all five. The first round without faults ends it; otherwise the faults of the last round
  // count.
  for (let tries = 0; tries < 4; tries++) {
    await page.clock.runFor(250);
    // Animations go by the browser's own time, not by the paused clock. This empty one lets 150
    // real milliseconds pass, where a `setTimeout` in the page would hang. Timers that were
    // started meanwhile get their turn in the next line.
    await page.evaluate(() => document.documentElement.animate([], 150).finished);
    await page.clock.runFor(250);
    faults = await crowded(page);
    if (faults.length === 0) break;
  }
  return faults;
}

// Thirteen states at five sizes make 65 measurements, hence the five minutes.
test('a thread has room for everything', { timeout: 300_000 }, async () => {
  const server = await startForTest(sampleServer());
  const page = await openPaired(server, '/', { hasTouch: true });
  await installRecogniser(page);
  await page.clock.install();
  const faults: string[] = [];
  for (const [name, prepare] of Object.entries(states)) {
    // The name of the state picks the thread, so a state renamed to or from “agents” gets another
    // one.
    const hasAgents = name.includes('agents');
    const thread = hasAgents ? server.thread('accessibility') : sampleThread('Tides', numberedMessages(12));
    server.add(thread);
    // The round before left the clock paused, and timers needed to open and prepare the next
    // thread would stand still.
    await page.clock.resume();
    // Undoes the 360 × 420 at which the round before ended, so that every state is prepared at the
    // same size.
    await page.setViewportSize({ width: 390, height: 844 });
    await go(page, threadPath(thread));
    await page.locator('.msg').last().waitFor();
    await prepare({ page, server, thread });
    await pauseClock(page);
    for (const size of sizes) {
      await resize(page, size);
      // For example “the player, 360 × 640 in large text”, followed by the fault.
      const at = `${name}, ${size.width} × ${size.height}${size.textPx ? ' in large text' : ''}`;
      faults.push(...(await lastingFaults(page)).map((fault) => `${at}: ${fault}`));
    }
    // Nothing of this thread shows in the next one.
    thread.ask();
    server.state(speech).reader.stop();
  }
  expect(faults).toEqual([]);
});
