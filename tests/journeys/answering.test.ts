/*
 * Checks in a browser how the questions and permissions of an agent are answered, and what becomes
 * of an answer when the question has changed or gone meanwhile. The tests hold both ends: they
 * change the sample thread on the server, act on the page, and compare what arrived at
 * /session/answer. Between steps they wait for the next question to show, so that a tap can't land
 * on the one before.
 */
import { expect, test } from 'vitest';
import { numberedMessages, permission, question, sampleThread } from '../server/fixtures';
import { message } from '../server/SampleThread';
import { readAloud, speech } from '../server/subjects/speech/speech';
import { openConversation, openPaired, type Page, ready, say, startServer, threadPath } from './driver';

const dockKey = (page: Page, name: string) => page.locator('.ask-dock').getByRole('button', { name });

const oneQuestion = {
  key: 'question-0',
  kind: 'question',
  questions: [
    {
      question: 'Which harbour first?',
      options: [
        { n: 1, label: 'Bergen' },
        { n: 2, label: 'Ostend' },
      ],
    },
  ],
};

test('a permission, a question and several questions at once are answered', async () => {
  const { thread, server, page } = await openConversation();
  // All three are asked at once but shown in turn, so the answers are found by position: 0 for the
  // permission, 1 for the single question, 2 for the form.
  thread.ask(permission, oneQuestion, question);
  await dockKey(page, 'Yes, and don’t ask again').click();
  await page.getByText('Which harbour first?').waitFor();
  expect(server.seen('/session/answer')[0]?.body).toMatchObject({ key: permission.key, choice: 2 });

  await page.getByText('Ostend').click();
  await page.getByText('Where should the tide tables be kept?').waitFor();
  // question_index counts from 0, but selected holds the option's own n, which counts from 1:
  // Ostend is 2.
  expect(server.seen('/session/answer')[1]?.body).toMatchObject({
    key: oneQuestion.key,
    answers: [{ question_index: 0, selected: [2] }],
  });

  // In full screen the card leaves room for the keys in the corner.
  const gapToKeys = async () => {
    const [card, key] = [
      await page.locator('.ask-dock').boundingBox(),
      await page.getByTestId('bars-back').boundingBox(),
    ];
    // The distance from the card's right edge to the key: a card at 20 that is 300 wide and a key
    // at 340 leave 20. While either has no box, -1 keeps the poll going.
    return card && key ? key.x - card.x - card.width : -1;
  };
  await expect.poll(gapToKeys).toBeGreaterThan(0);

  await page.getByText('A small database').click();
  // The second question takes several options, which arrive together as [1, 3]. Nothing goes out
  // before Send here, whereas the tap on Ostend was enough for the single question.
  await page.getByText('Bergen').click();
  await page.getByText('Saint-Malo').click();
  await dockKey(page, 'Send').click();
  await page.locator('.ask-dock').waitFor({ state: 'detached' });
  expect(server.seen('/session/answer')[2]?.body).toMatchObject({
    key: question.key,
    request_id: question.id,
    answers: [
      { question_index: 0, selected: [2] },
      { question_index: 1, selected: [1, 3] },
    ],
  });
});

test('own words, an option and Send each take one tap, though the player gives way to the words', async () => {
  const thread = sampleThread('Tides', numberedMessages(4));
  const server = await startServer([thread]);
  const page = await openPaired(server, threadPath(thread), { hasTouch: true, isMobile: true });
  // The repeated words make the reading long, so that the player is still there when the question
  // comes.
  const spoken = thread.say(message('assistant', `High water is ${'very, '.repeat(200)}very late.`));
  readAloud(server.state(speech), thread, spoken);
  const player = page.getByTestId('main-key');
  await player.waitFor();
  thread.ask(question);
  const own = page.getByRole('textbox', { name: 'Where should the tide tables be kept?' });
  await own.tap();
  await player.waitFor({ state: 'hidden' });
  await page.keyboard.type('On paper');
  // Every tap is made once. If one were lost because the layout moves as the player goes or
  // returns, the dock would stay and the wait for its removal would fail.
  await page.getByText('Bergen').tap();
  await dockKey(page, 'Send').tap();
  await page.locator('.ask-dock').waitFor({ state: 'detached' });
  expect(server.seen('/session/answer')[0]?.body).toMatchObject({
    answers: [{ other_text: 'On paper' }, { selected: [1] }],
  });
});

test('a question that was answered elsewhere is replaced by the current one', async () => {
  const { thread, page } = await openConversation();
  thread.ask(permission);
  await dockKey(page, 'No').waitFor();

  // Set directly and not through ask, so the page still shows the first question when No is
  // pressed.
  thread.approval = { ...permission, key: 'permission-2', question: 'Delete the old tables?' };
  await dockKey(page, 'No').click();
  await page.getByText('Delete the old tables?').waitFor();
  await page.getByText('The question changed — choose again.').waitFor();
  // The No belonged to the earlier key and must not have answered the new permission.
  expect(thread.approval.key).toBe('permission-2');
});

test('what was answered elsewhere says so, and own words for it go into the box', async () => {
  const { thread, page } = await openConversation();
  const tooLate = page.getByText('This request was already answered.');
  thread.ask(permission);
  await ready(dockKey(page, 'No'));
  // The server has no question any more, while the page still offers its keys.
  thread.approval = null;
  await dockKey(page, 'No').click();
  await tooLate.waitFor();
  await page.getByRole('button', { name: 'Dismiss' }).click();
  await tooLate.waitFor({ state: 'detached' });

  thread.ask(oneQuestion);
  const own = page.getByRole('textbox', { name: 'Which harbour first?' });
  await own.fill('Neither of them');
  await page.reload();
  await expect.poll(() => own.inputValue()).toBe('Neither of them');
  // Asking nothing takes the question away. Its words then move to the message box, and survive a
  // reload there too.
  thread.ask();
  // A locator without a name has to match a single element, so this works once the question's own
  // box is gone.
  const box = page.getByRole('textbox');
  await expect.poll(() => box.inputValue()).toBe('Neither of them');
  await page.reload();
  await expect.poll(() => box.inputValue()).toBe('Neither of them');
});

test('own words whose answer never came may have arrived, and are no draft after a reload', async () => {
  const { thread, server, page } = await openConversation();
  thread.ask(oneQuestion);
  await page.getByRole('textbox', { name: 'Which harbour first?' }).fill('Neither of them');
  // Holds back the response, not the request: the thread still takes the answer, and the page
  // never learns of it.
  server.hold('/session/answer');
  await dockKey(page, 'Send').click();
  // The server has taken it.
  await expect.poll(() => thread.approval).toBe(null);
  await page.reload();
  await page.getByText('It isn’t known whether this arrived.').waitFor();
  expect(await page.getByText('Neither of them').count()).toBe(1);
  // As a draft, the words could be sent a second time.
  expect(await page.getByRole('textbox').inputValue()).toBe('');
});

test('a question hides the bars: at once when its thread is opened, and after sending when the user was typing', async () => {
  const thread = sampleThread('Tides', numberedMessages(4));
  thread.ask(permission);
  // Begins at the list, so that the thread is opened by a tap with its question already waiting.
  const page = await openPaired(await startServer([thread]), '/threads', { hasTouch: true, isMobile: true });
  const header = page.locator('.thread-bar');
  await page.getByRole('link', { name: 'Tides' }).tap();
  await dockKey(page, 'No').waitFor();
  await header.waitFor({ state: 'hidden' });

  thread.ask();
  await page.getByRole('textbox').fill('Wait a moment');
  thread.ask(permission);
  await dockKey(page, 'No').waitFor();
  // The same question leaves the bars alone while there is unsent text in the box.
  expect(await header.isVisible()).toBe(true);
  await page.getByRole('textbox').press('Control+Enter');
  await header.waitFor({ state: 'hidden' });
});

test('a working agent can be stopped', async () => {
  const { thread, server, page } = await openConversation();
  // At a minute per word, the agent is still at work when Stop is pressed.
  server.wordMs = 60_000;
  await say(page, 'Delete the tables');
  await page.getByRole('button', { name: 'Stop', exact: true }).first().click();
  await expect.poll(() => thread.state).toBe('waiting');
  await page.locator('.working').waitFor({ state: 'detached' });
});
