import { expect, test } from 'vitest';
import { sampleThread } from '../server/fixtures';
import { groupChat } from '../server/samples/threads/groupChat';
import { messageActions } from '../server/subjects/conversation/messageActions';
import { lists } from '../server/subjects/lists/lists';
import { longPress, openConversation, openPaired, type Page, say, startServer, threadPath } from './driver';

async function openGroup() {
  const group = groupChat();
  // They have rested for so long that the usual list lacks them.
  const others = ['Åse', 'Bo'].map((name) => sampleThread(name, [], { live: false, at: 1 }));
  const server = await startServer([group, ...others]);
  // Thirty days in seconds, 2,592,000. The two threads with `at: 1` lie far outside that, yet the
  // forwarding test must still be able to pick them.
  server.state(lists).historySeconds = 30 * 86_400;
  const page = await openPaired(server, threadPath(group));
  // The suggested replies come last and push the messages up, out from under a pointer that is pressing one.
  await page.getByRole('button', { name: 'Sounds good!' }).waitFor();
  return { server, page, group, others };
}

const row = (page: Page, n: number) => page.locator(`[data-mid="rowing-${n}"]`);
const boxText = (page: Page) => page.locator('.composer textarea').inputValue();

test('a reaction shows at once and rolls back when refused, and follows a change from elsewhere; an emoji is found by its name', async () => {
  const { server, page, group } = await openGroup();
  // An emoji and its count come out as one string, such as `👍2`; a count of one shows no number,
  // hence the bare `😂`.
  const shown = () => row(page, 2).locator('.reaction').allTextContents();
  let answered = 0;
  // Answers are counted, not requests, so that the test can tell when no reaction is under way any
  // more.
  page.on('response', (answer) => {
    if (answer.url().endsWith('/session/react') && answer.request().method() === 'POST') answered += 1;
  });
  const release = server.hold('/session/react');
  server.faults = [{ path: '/session/react', times: 1, do: 500 }];
  await row(page, 2).getByTestId('reply-react').click();
  await page.getByRole('dialog').getByRole('button', { name: '😂' }).click();
  // The user has one reaction at a time: picking 😂 takes their own 👍 away, so 3 becomes 2. The
  // answer is still held here, so this is the page's own guess, and the refusal must bring back
  // `👍3`.
  await expect.poll(shown).toEqual(['👍2', '😂']);
  release();
  await page.getByText(/^Reaction not sent — /).waitFor();
  await expect.poll(shown).toEqual(['👍3']);
  expect(server.seen('/session/react')[0]?.body).toMatchObject({ id: 'rowing-2', key: '😂', role: 'assistant' });

  await row(page, 2).getByTestId('reply-react').click();
  await page.getByTestId('react-more').click();
  await page.getByTestId('react-type').fill('pizza');
  await page.getByRole('button', { name: '🍕' }).click();
  await expect.poll(shown).toEqual(['👍2', '🍕']);
  await row(page, 2).getByTestId('reply-react').click();
  await page.getByTestId('react-more').click();
  // Typing the emoji itself picks it without a press on a button. It also leaves a reaction that
  // is already set in place, whereas pressing its button, as below, takes it off.
  await page.getByTestId('react-type').fill('🍕');
  await page.getByRole('dialog').waitFor({ state: 'detached' });
  expect(await shown()).toEqual(['👍2', '🍕']);
  await row(page, 2).getByTestId('reply-react').click();
  await page.getByTestId('react-more').click();
  await page.getByRole('dialog').getByRole('button', { name: '🍕' }).click();
  await expect.poll(shown).toEqual(['👍2']);
  // Four picks make four answers: the refused 😂, 🍕 found by name, 🍕 typed and 🍕 taken off. Waiting
  // for the last one keeps a late answer from mixing with the change made on the server next.
  await expect.poll(() => answered).toBe(4);

  const message = group.messages.find(({ id }) => id === 'rowing-2');
  // The message is said again under its old id with another list of reactions, which must replace
  // what the page shows.
  if (message) group.say({ ...message, reactions: [{ key: '🎉', count: 1, mine: true, by: ['You'] }] });
  await expect.poll(shown).toEqual(['🎉']);
});

test('a refused edit waits beside the box, and takes it on request; a message is forwarded and unsent', async () => {
  const { server, page, others } = await openGroup();
  // The mouse stays down until the sheet is there, because an early release would end the long
  // press as a plain click.
  const openSheet = async () => {
    await row(page, 4).locator('.bubble').hover();
    await page.mouse.down();
    await page.getByRole('dialog').waitFor();
    await page.mouse.up();
  };
  const release = server.hold('/session/edit');
  server.faults = [{ path: '/session/edit', times: 1, do: 500 }];
  await openSheet();
  await page.getByTestId('edit-own').click();
  await say(page, 'I’ll bring tea.');
  // The edit is still unanswered while new words go into the box. The refused text therefore can't
  // return there without overwriting them, and has to wait beside it.
  await page.getByRole('textbox').fill('And milk.');
  release();
  await page.getByText(/^Not changed — /).waitFor();
  expect(await boxText(page)).toBe('And milk.');
  // Taking up the refused edit swaps the two texts: `And milk.` now waits, and closing the strip
  // puts it back in the box.
  await page.getByTestId('waiting-words').getByRole('button', { name: 'Edit' }).click();
  await expect.poll(() => boxText(page)).toBe('I’ll bring tea.');
  await page.getByTestId('waiting-words').getByText('And milk.').waitFor();
  await page.getByTestId('reply-strip').getByRole('button').click();
  await expect.poll(() => boxText(page)).toBe('And milk.');

  await openSheet();
  await page.getByTestId('forward').click();
  await page.getByRole('checkbox', { name: 'Bo' }).check();
  // The search ignores the ring on the letter, so `ase` finds Åse. Bo was ticked before the list
  // was narrowed and must still count, which the 2 on the send button shows.
  await page.getByTestId('forward-find').fill('ase');
  await page.getByRole('checkbox', { name: 'Åse' }).check();
  await page.getByRole('button', { name: 'Send to 2 chats' }).click();
  await page.getByText('Forwarded to 2 chat(s).').waitFor();
  expect(others.map(({ messages }) => messages.length)).toEqual([1, 1]);

  await openSheet();
  await page.getByTestId('unsend-own').click();
  await page.getByRole('menuitem', { name: 'Unsend for everyone' }).click();
  await row(page, 4).waitFor({ state: 'detached' });
});

test('a messy message to people waits on the tidy card with its files, and leaving keeps it with what was typed since', async () => {
  const { server, page } = await openGroup();
  await say(page, 'um, i think i think that works');
  await page.getByTestId('tidy-held-send').click();
  await expect.poll(() => server.seen('/reply')[0]?.body.text).toBe('I think that works.');

  await page
    .getByTestId('attach-files-input')
    .setInputFiles({ name: 'map.txt', mimeType: 'text/plain', buffer: Buffer.from('map') });
  await page.locator('.composer .file-chip').waitFor();
  await page.getByRole('textbox').fill('um this is the the map');
  await page.getByTestId('tidy-key').click();
  await page.getByTestId('tidy-held-send').click();
  // The file follows the tidied words after a blank line, as the path it was stored under. Index 1
  // is the second reply, since the first message was recorded at 0.
  await expect
    .poll(() => server.seen('/reply')[1]?.body.text)
    .toMatch(/^This is the map\.\n\nShared file: \S+map\.txt$/);

  await say(page, 'um, and bring the the map');
  await page.getByTestId('tidy-text').waitFor();
  // These words are typed while the third message is still on the card, so leaving has two texts
  // to deal with. The draft's text is the newer one, and the count of replies stays at two.
  await page.getByRole('textbox').fill('And rope.');
  await page
    .getByRole('button', { name: /^Back/ })
    .or(page.getByRole('link', { name: /^Back/ }))
    .click();
  await expect.poll(() => server.thread('rowing').draft.text).toBe('And rope.');
  expect(server.seen('/reply')).toHaveLength(2);
});

test('the new-chat phrase and a held send key open a new chat, and send nothing', async () => {
  const { server, page } = await openConversation();
  await say(page, 'Start a new chat, please.');
  await page.waitForURL(/\/new/);
  await page.goBack();

  await page.getByText('Message 4').waitFor();
  await page.getByRole('textbox').fill('Plan the trip');
  await longPress(page.locator('.send-wrap'));
  await page.waitForURL(/\/new/);
  // The words travel to the new screen in the state of the history entry, so no request is needed
  // to carry them.
  expect(await page.evaluate(() => history.state.usr.brought)).toMatchObject({ text: 'Plan the trip', before: '' });
  expect(server.seen('/reply')).toEqual([]);
});

test('a silent phone says that replies wait, until the user asks to hear them', async () => {
  const { server, page } = await openConversation();
  server.state(messageActions).quiet = 'vibrate';
  // The page was open before the server's state changed, so it is loaded again to start from the
  // new value.
  await page.reload();
  await page.getByText('On vibrate: replies wait').waitFor();
  await page.getByRole('button', { name: 'Speak anyway' }).click();
  await page.getByTestId('silent-chip').waitFor({ state: 'detached' });
});

test('giving up an edit offers Undo for what was written in it', async () => {
  const { page } = await openConversation();
  const box = page.locator('.composer textarea');
  await page.getByTestId('my-branch').first().click();
  await box.fill('Rather at seven');
  await page.getByTestId('reply-strip').getByRole('button').last().click();
  await page.getByTestId('cleared-toast').getByRole('button', { name: 'Undo' }).click();
  await expect.poll(() => box.inputValue()).toBe('Rather at seven');
});
