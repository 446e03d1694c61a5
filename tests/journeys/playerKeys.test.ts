/*
 * Presses the player's keys twice, or just as a reply ends, and checks that no other waiting reply
 * is skipped or marked as heard. One page and one server serve all rounds of a test: each round
 * sets the reader up anew, presses, and compares who is read, who waits and who is unheard. A
 * round must wait until the page knows the new reply, as a press made earlier would meet the state
 * of the round before.
 */
import { expect, test } from 'vitest';
import { sampleThread } from '../server/fixtures';
import { message } from '../server/SampleThread';
import type { SpokenReply } from '../server/subjects/speech/SpokenReplies';
import { readAloud, speech } from '../server/subjects/speech/speech';
import { openPaired, startServer } from './driver';

const names = ['Anna', 'Bo', 'Cem', 'Dana', 'Eli'];
const later = names.slice(1);
const bar = (label: string) => `.speech-bar [aria-label="${label}"]`;

/** Whom the player reads once a key was pressed twice while it read Anna’s reply; undefined for an older reply. */
const keys: [selector: string, reads: string | undefined, holds?: boolean][] = [
  ['[data-testid=end-key]', 'Bo'],
  ['[data-testid=end-key]', 'Bo', true],
  ['[data-testid=step-next]', 'Bo'],
  [bar('Next sentence'), 'Bo'],
  [bar('Back a sentence'), 'Anna'],
  ['[data-testid=thread-back]', undefined],
  ['[data-testid=start-key]', undefined],
  ['[data-testid=main-key]', 'Anna'],
];

/** Opens the lists, and follows five chats that wait to be heard. */
async function open() {
  const threads = names.map((name) => sampleThread(name));
  const server = await startServer(threads);
  const state = server.state(speech);
  const { reader, replies } = state;
  const page = await openPaired(server, '/threads');

  /** Every chat has a new reply, and the first one is in its last sentence. */
  async function begin() {
    // The rounds share the reader, so what the last one left is cleared before new replies come
    // in.
    replies.setUnheard(replies.all, false);
    reader.queue = [];
    reader.stop();
    const text = `Short. ${'Then it goes on, '.repeat(60)}and ends.`;
    for (const thread of threads) readAloud(state, thread, thread.say(message('assistant', text)));
    // The text has two sentences, the short one and the long one; 1 is the second, counted from 0.
    reader.goTo(1);
    const id = reader.current?.id;
    await page.waitForResponse(
      async (answer) => answer.url().includes('/speech/now') && (await answer.json()).turn?.id === id,
    );
    // Until then the keys ignore every press.
    await page.waitForTimeout(900);
  }
  // Moves the mouse by hand, so that a press can last and something can happen between down and
  // up. The place is measured anew on each call, as the first press may have changed the player.
  async function press(key: string, holds = false, meanwhile = () => {}) {
    const { x = 0, y = 0, width = 0, height = 0 } = (await page.locator(key).boundingBox()) ?? {};
    await page.mouse.move(x + width / 2, y + height / 2);
    await page.mouse.down();
    meanwhile();
    await page.waitForTimeout(holds ? 600 : 20);
    await page.mouse.up();
  }
  const titleOf = (reply?: SpokenReply) => reply?.source?.thread.row.title;
  async function outcome() {
    await page.waitForTimeout(700);
    return {
      reads: titleOf(reader.current),
      waiting: reader.queue.map(titleOf),
      unheard: later.filter((name) => replies.all.find((reply) => titleOf(reply) === name)?.unheard),
    };
  }
  return { reader, begin, press, outcome };
}

test('a key that is pressed twice takes no other reply along', async () => {
  const { begin, press, outcome } = await open();
  for (const [key, reads, holds] of keys) {
    await begin();
    await press(key, holds);
    await press(key, holds);
    // A key that leads to Bo leaves Cem, Dana and Eli waiting. One that stays with Anna or goes
    // back leaves all four.
    const waiting = later.filter((name) => name !== reads);
    const expected = { reads: reads ?? expect.any(String), waiting, unheard: later };
    // The key is part of both sides, so a failure names it.
    expect([key, await outcome()]).toEqual([key, expected]);
  }
});

test('a key that is pressed while a reply ends leaves the next one alone', async () => {
  const { reader, begin, press, outcome } = await open();
  for (const [key, , holds] of keys) {
    await begin();
    // The reply ends while the mouse is down, so the key comes up over Bo's reply, and even a key
    // that leads back must leave it playing.
    await press(key, holds, () => reader.finish());
    expect([key, await outcome()]).toEqual([key, { reads: 'Bo', waiting: later.slice(1), unheard: later }]);
  }
});
