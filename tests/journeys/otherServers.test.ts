/*
 * Runs one conversation through a server whose answers have another shape than the default one.
 * The page acts through its buttons and sheets, and most steps are then checked in the server's
 * own objects, which shows that the request was understood and not just sent. The steps share one
 * page, so each must close its dock or sheet before the next begins.
 */
import { expect, test } from 'vitest';
import { numberedMessages, permission, question, sampleThread } from '../server/fixtures';
import { otherShape } from '../server/habits/shape';
import { backgroundAgents, publishWork } from '../server/subjects/conversation/backgroundAgents';
import { openPaired, type Page, say, startServer, threadPath } from './driver';

async function openSheet(page: Page, action: string) {
  // The menu from an earlier call may still be closing, and its entries could be taken for those
  // of the new one.
  await page.getByTestId('menu-chat').waitFor({ state: 'detached' });
  await page.evaluate(() => dispatchEvent(new Event('mivora:open-chat-menu')));
  const fold = page.getByTestId('menu-chat-fold');
  // A click on a fold that is already open would close it and hide the action.
  if ((await fold.getAttribute('aria-expanded')) === 'false') await fold.click();
  await page.locator(`[data-action="${action}"]`).click();
  return page.getByRole('dialog');
}

test('a server that numbers its things and only acknowledges changes does what it is asked in a conversation', async () => {
  const thread = sampleThread('Tides', numberedMessages(4), { tags: ['boat'] });
  const server = await startServer([thread], { shape: otherShape() });
  const page = await openPaired(server, threadPath(thread));
  await page.getByText('Message 4').waitFor();

  const dock = page.locator('.ask-dock');
  // Both are asked at once, so the dock has to take the user through the permission and then the
  // question before it goes away.
  thread.ask(permission, question);
  await dock.getByRole('button', { name: 'No' }).click();
  await dock.getByText('A small database').click();
  await dock.getByText('Bergen').click();
  await dock.getByRole('button', { name: 'Send' }).click();
  await dock.waitFor({ state: 'detached' });
  expect(thread.approval).toBe(null);

  const { session } = thread.row;
  const work = { agents: [], commands: [{ id: 'e2e', description: 'npm run e2e', started: thread.row.at }] };
  // The server holds this same object, so the test can later see in it that the command was
  // removed.
  server.state(backgroundAgents).work.set(session, work);
  publishWork(server.state(backgroundAgents), server, session);
  await page.getByRole('button', { name: 'Stop npm run e2e' }).click();
  await expect.poll(() => work.commands).toEqual([]);

  await page.getByTestId('reply-react').last().click();
  await page.getByRole('button', { name: '👍' }).first().click();
  await expect.poll(() => thread.messages.at(-1)?.reactions).toMatchObject([{ key: '👍' }]);

  await (await openSheet(page, 'quiet')).getByText('Until I turn it off').click();
  await page.getByText('Quiet until you turn it off.').waitFor();
  const tags = await openSheet(page, 'tags');
  await tags.getByRole('textbox').fill('sea');
  await tags.getByRole('button', { name: 'Save' }).click();
  await page.getByText('Tags saved.').waitFor();
  // Opening the sheet afresh shows that the tag was saved and not merely left in the field.
  await (await openSheet(page, 'tags')).getByText('sea').waitFor();
  await page.keyboard.press('Escape');

  // Words come so slowly that the reply is still running when Stop is clicked.
  server.wordMs = 60_000;
  await say(page, 'Go on');
  await page.getByRole('button', { name: 'Stop', exact: true }).first().click();
  await expect.poll(() => thread.state).toBe('waiting');
});
