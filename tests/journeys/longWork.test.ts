/*
 * Drives a real page through the display of an agent's turn that contains tool steps, against a
 * server whose threads the test holds as objects. The first test opens a thread whose reply is
 * still running, then ends that reply on the server and watches the page take it in. The second
 * opens threads that were already over, each with a step still marked as running.
 */
import { expect, test } from 'vitest';
import { sampleThread } from '../server/fixtures';
import { message } from '../server/SampleThread';
import { openPaired, type Page, startServer, threadPath } from './driver';

const step = (title: string, status = 'done') => ({ type: 'tool', name: 'Bash', title, status });
/**
 * Forty paragraphs make the answer much taller than the window, so a reader can be deep in it
 * while the notes above are out of sight.
 */
const answer = Array.from({ length: 40 }, (_, at) => `Paragraph ${at} ${'tells of the tide '.repeat(8)}`).join('\n\n');
const parts = [
  ...Array.from({ length: 8 }, (_, at) => [
    { type: 'text', text: `Note ${at}: I look at the next file.` },
    step(`Read ${at}`),
  ]).flat(),
  { type: 'text', text: answer },
];

test('when a turn ends, its notes fold away once they are out of sight, and nothing that is read moves', async () => {
  const thread = sampleThread('Tides', [message('user', 'Tides?')]);
  thread.state = 'working';
  const reply = thread.say(message('assistant', '', { parts, turn: { running: true } }));
  const page = await openPaired(await startServer([thread]), threadPath(thread));
  const paragraph = page.getByText('Paragraph 3 ');
  await paragraph.waitFor();
  await paragraph.evaluate((element) => element.scrollIntoView({ block: 'start' }));
  // The wheel turns back by 120 px, which is a reader's own scroll and not one made by script. The
  // wait lets it come to rest, since the position is measured next.
  await page.mouse.move(190, 400);
  await page.mouse.wheel(0, -120);
  await page.waitForTimeout(600);
  // The point lies in the first word, so the double-click selects just "Paragraph". A selection is
  // lost when its text nodes are replaced, which makes it a probe for a redrawn answer.
  await paragraph.dblclick({ position: { x: 6, y: 8 } });
  const seen = async () => [
    Math.round((await paragraph.boundingBox())?.y ?? 0),
    await page.evaluate(() => String(getSelection())),
  ];
  const before = await seen();
  expect(before[1]).toBe('Paragraph');

  // The page learns of the end from the server. The class going away shows that it has, and the
  // further 500 ms give a late fold time to shift the text before the position is compared.
  thread.finishReply(reply);
  thread.setState('waiting');
  await page.locator('.msg.speaking').waitFor({ state: 'detached' });
  await page.waitForTimeout(500);
  expect(await seen()).toEqual(before);
  await page.getByText('Note 7').waitFor();

  // Scrolling on takes the notes out of sight, and they become one line. It counts the 8 tool
  // steps and not the 8 notes between them. Only the selection is compared now, because the wheel
  // itself has moved the paragraph.
  await page.mouse.wheel(0, 700);
  await page.getByText('Worked · 8 steps').waitFor({ state: 'attached' });
  expect((await seen())[1]).toBe('Paragraph');
});

const turning = (page: Page) => page.locator('.msg .spinner').count();

test('a step whose agent was stopped or has ended says so, and nothing turns', async () => {
  const running = { parts: [{ type: 'text', text: 'I deploy.' }, step('Deploy to staging', 'running')] };
  const stopped = sampleThread('Stopped', [
    message('user', 'Deploy'),
    message('assistant', '', { ...running, turn: { running: false } }),
  ]);
  // Here the turn still claims to be running, and only the thread tells that its agent is gone. In
  // the other thread the turn itself says that it was stopped. Both must lead to the same label.
  const died = sampleThread(
    'Died',
    [message('user', 'Deploy'), message('assistant', '', { ...running, turn: { running: true } })],
    { live: false },
  );
  died.state = 'ended';
  const server = await startServer([stopped, died]);
  const page = await openPaired(server, threadPath(stopped));
  for (const thread of [stopped, died]) {
    await page.goto(new URL(threadPath(thread), page.url()).href);
    await page.getByText('Deploy to staging · stopped').waitFor();
    // These counts don't wait for anything, so they are read only after the label has shown that
    // the thread is drawn.
    expect([await turning(page), await page.getByRole('button', { name: 'Stop', exact: true }).count()]).toEqual([
      0, 0,
    ]);
  }
});
