/*
 * Walks the talk screen through chosen moments with a faked recogniser and saves a picture of each
 * under /tmp for a person to look at. Nothing is asserted, so a test fails just where a step
 * throws or a wait runs out.
 */
import { test } from 'vitest';
import { longPress } from './driver';
import { installVoice, openTalk, speak } from './fakeRecogniser';

const question = {
  key: 'q1', id: 'r1', kind: 'question',
  questions: [{ question: 'Drop the production tables?', header: 'H', options: [{ n: 1, label: 'Yes, drop them' }, { n: 2, label: 'No' }] }],
};
test('look', async () => {
  const { thread, page, mic } = await openTalk();
  await page.setViewportSize({ width: 390, height: 844 });
  await longPress(mic);
  // The calls below reach into the fake, so they wait until its `finish` is set.
  await page.waitForFunction(() => (globalThis as any).__fakeSpeech.finish);
  await page.evaluate(() => (globalThis as any).__fakeSpeech.speech());
  thread.ask(question);
  await page.getByText('Drop the production tables?').first().waitFor();
  await speak(page, 'Yes, that is fine.');
  await page.getByTestId('sending-in').waitFor();
  await page.screenshot({ path: '/tmp/f4.png' });
  await page.waitForTimeout(6000);
  await page.waitForFunction(() => (globalThis as any).__fakeSpeech.finish, undefined, { timeout: 30000 });
  await page.evaluate(() => (globalThis as any).__fakeSpeech.partial('put them'));
  await page.waitForTimeout(300);
  await page.screenshot({ path: '/tmp/f4b.png' });
  await speak(page, 'Put them aside first.');
  await page.getByTestId('sending-in').waitFor();
  await page.screenshot({ path: '/tmp/f4c.png' });
});
test('look opening', async () => {
  const { page, mic } = await openTalk(async (opened) => {
    await installVoice(opened);
    // A promise that never settles keeps a request for the microphone pending, so the picture
    // shows the screen still waiting for it.
    await opened.addInitScript(() => { navigator.mediaDevices.getUserMedia = () => new Promise(() => {}); });
  });
  await page.setViewportSize({ width: 390, height: 844 });
  await mic.click();
  await page.waitForTimeout(800);
  await page.screenshot({ path: '/tmp/f8.png' });
});
