/*
 * Cuts off the server's answers to reads and compares what the app shows and stores with what it
 * had from whole answers. The first test walks the screens three times: with whole answers for a
 * baseline, after a load with cut-off ones, and with answers that turn bad while a screen is open.
 * The second test does the same for two stored settings alone.
 */
import { expect, test } from 'vitest';
import type { Fault } from '../../server/StandIn';
import { firstDeviceId } from '../../server/subjects/devices/DeviceRegistry';
import { devices } from '../../server/subjects/devices/devices';
import { language } from '../../server/subjects/settings/language';
import { en } from '../../texts';
import { type Page, savedRecords } from '../driver';
import { addresses } from './addresses';
import { type Check, shownLines, stillLoading } from './faults';
import { startStillServer, Walk, walkTimeout } from './Walk';

/**
 * Covers reads only and never runs out, so it stays in force until `server.faults` is set again.
 */
const cutOffReads: Fault = { path: '*', method: 'GET', times: Number.POSITIVE_INFINITY, do: 'cut' };

/** What the device keeps of its server's answers, by how the keys of its storage and of its database begin. */
const storedAnswers = [
  'mivora.chat.device',
  'mivora.chat.language',
  'mivora.deviceRules',
  'mivora.features.',
  'mivora.services.',
  'home:dashboard',
  'list:states',
  'list:targets',
  'practice-list',
  'thread:',
];

async function readStoredAnswers(page: Page): Promise<string[]> {
  const stored = await page.evaluate(() => Object.entries(localStorage));
  // Values in `localStorage` are strings already, so JSON inside them gets its quotes escaped
  // here. That is why the last test looks for `\"mic\":\"off\"` with backslashes.
  const entries = [...stored, ...(await savedRecords(page))].map(([key, value]) => `${key}: ${JSON.stringify(value)}`);
  return entries.filter((entry) => storedAnswers.some((start) => entry.startsWith(start)));
}

/**
 * Whole texts are compared, and only the report is shortened to 200 characters. Texts that are new
 * don't count, but a changed one does, as its old form is gone.
 */
const missingFrom = (now: string[], before: string[]) =>
  before.filter((text) => !now.includes(text)).map((text) => text.slice(0, 200));

/** From when the answers were cut off, or from a request that was on its way when the clock moved on. */
const stillFailed: Check = async (page) =>
  (await page.innerText('body')).match(/.*(could not be understood|is slow to answer).*/g) ?? [];

test('while answers are cut off, screens keep what they have or offer Retry', walkTimeout, async () => {
  const server = await startStillServer();
  const walk = await Walk.start(server);
  const { page } = walk;
  const faults: string[] = [];
  const linesOnce = async (screen: string, checks: Check[]) => {
    faults.push(...(await walk.lastingFaults(screen, checks)));
    return shownLines(page);
  };
  // `stillFailed` belongs only where answers are whole, because cut-off ones may rightly leave a
  // message of failure on screen.
  const wholeScreen = (screen: string) => linesOnce(screen, [stillLoading, stillFailed]);

  const whole = new Map<string, string[]>();
  for await (const screen of walk.screens()) whole.set(screen, await wholeScreen(screen));
  const stored = await readStoredAnswers(page);
  // A key beginning that matches nothing would make the later comparisons of storage pass without
  // testing it.
  const unused = storedAnswers.filter((start) => !stored.some((entry) => entry.startsWith(start)));
  expect(unused).toEqual([]);

  server.faults = [cutOffReads];
  await walk.load('/about');
  for await (const screen of walk.screens()) {
    const lines = await linesOnce(screen, [stillLoading]);
    const before = whole.get(screen) ?? [];
    const lost = missingFrom(lines, before);
    // Hints and offers may be missing without a word.
    const isLacking = lines.includes(en['settings.unclearAnswer']) || lost.length > before.length / 3;
    // Of 12 earlier lines, 4 may go without Retry, but a fifth calls for it, as does the message
    // about an unclear answer.
    if (isLacking && !lines.includes(en['common.retry'])) faults.push(`${screen} lacks Retry, and ${lost.join(' | ')}`);
  }
  expect.soft(missingFrom(await readStoredAnswers(page), stored)).toEqual([]);

  server.faults = [];
  await walk.load('/about');
  // Audio mode changes by itself, because it goes on speaking.
  for await (const screen of walk.screens(addresses.filter((address) => address !== '/audio-mode'))) {
    // Each screen gets a fresh baseline, since this part is about losing lines while the screen
    // stays open.
    const before = await wholeScreen(screen);
    server.faults = [cutOffReads];
    // Longer than any poll waits.
    await walk.skip(70_000);
    await walk.skip(70_000);
    const lost = missingFrom(await shownLines(page), before);
    if (lost.length > 0) faults.push(`${screen} loses ${lost.join(' | ')}`);
    // Has to happen before the loop moves on, or the next screen's baseline would come from
    // cut-off answers.
    server.faults = [];
  }
  expect(faults).toEqual([]);
});

test('a cut-off answer changes neither the app’s language nor what the owner forbids', async () => {
  const server = await startStillServer();
  server.state(language).language = 'de';
  server.state(devices).find(firstDeviceId).ownRules.mic = 'off';
  const walk = await Walk.start(server);
  const stored = await readStoredAnswers(walk.page);
  // Shows that both settings were stored at all; without this, the comparison at the end could
  // pass on nothing.
  expect(stored).toContain('mivora.chat.language: "de"');
  expect(stored.find((entry) => entry.startsWith('mivora.deviceRules'))).toContain(String.raw`\"mic\":\"off\"`);
  server.faults = [cutOffReads];
  await walk.load();
  expect(missingFrom(await readStoredAnswers(walk.page), stored)).toEqual([]);
});
