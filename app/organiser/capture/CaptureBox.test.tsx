import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { captureToOrg } from '~/core/api/organiser/org';
import { ApiError } from '~/core/model/apiError';
import type { PageHooks } from '~/core/native/pageHooks';
import { noteSource } from '~/core/net/routing/serviceServers';
import { pairPage } from '~/core/pairing/testPairing';
import { switchPairing } from '~/core/servers/pairings';
import { render } from '~/shell/ui/render';
import { CaptureBox } from './CaptureBox';

vi.mock('~/core/api/organiser/org', async (original) => ({
  ...(await original<typeof import('~/core/api/organiser/org')>()),
  captureToOrg: vi.fn(),
}));

const box = page.getByRole('textbox');

/** Settles what was sent first of what waits for an answer. */
const waiting: { accept: () => void; refuse: (why: Error) => void }[] = [];
const sent = () => vi.mocked(captureToOrg).mock.calls.map(([text, kind]) => `${kind}: ${text}`);

beforeEach(() => {
  vi.mocked(captureToOrg)
    .mockReset()
    .mockImplementation(
      () =>
        new Promise((resolve, refuse) => {
          waiting.push({ accept: () => resolve(undefined), refuse });
        }),
    );
});

async function send(words: string) {
  await box.fill(words);
  await userEvent.keyboard('{Control>}{Enter}{/Control}');
  await expect.element(box).toHaveValue('');
}

test('a refused to-do comes back as a to-do, although a note was to be next', async () => {
  await render(<CaptureBox onCaptured={() => {}} />);
  await send('Call the harbour office');
  await page.getByRole('button', { name: 'Note' }).click();
  waiting.shift()?.refuse(new Error('The file is locked'));
  await expect.element(box).toHaveValue('Call the harbour office');
  await expect.element(page.getByRole('button', { name: 'To-do' })).toHaveAttribute('aria-pressed', 'true');
  await send('Call the harbour office');
  waiting.shift()?.accept();
});

test('what is written while others are on their way is sent after them, and a refusal in between can be read', async () => {
  await render(<CaptureBox onCaptured={() => {}} />);
  for (const words of ['First', 'Second', 'Third']) await send(words);
  expect(sent()).toEqual(['todo: First']);
  waiting.shift()?.accept();
  await expect.poll(sent).toHaveLength(2);
  waiting.shift()?.refuse(new Error('The file is locked'));
  await expect.poll(sent).toEqual(['todo: First', 'todo: Second', 'todo: Third']);
  waiting.shift()?.accept();
  await expect.element(page.getByRole('alert')).toHaveTextContent('The file is locked');
  await expect.element(box).toHaveValue('Second');
  await send('Second');
  waiting.shift()?.accept();
});

test('without an answer, nobody is told to send it again, and the list is read', async () => {
  const readList = vi.fn();
  await render(<CaptureBox onCaptured={readList} />);
  await send('Buy rope');
  waiting.shift()?.refuse(new ApiError('Home is slow to answer. Try again in a moment', 0));
  await expect.element(page.getByRole('alert')).toHaveTextContent('It isn’t known whether this arrived.');
  expect(readList).toHaveBeenCalledOnce();
});

test.each([
  ['leaves with its last word', ''],
  ['stays in the box if the user types on', 'and '],
])('a dictated to-do whose last word is still being written down %s', async (_, typed) => {
  const hooks = globalThis as PageHooks;
  onTestFinished(() => {
    delete hooks.__fakeSpeech;
  });
  let hear = (_words: string) => {};
  hooks.__fakeSpeech = { quiet: () => new Promise((resolve) => (hear = (text) => resolve({ text }))) };
  await render(<CaptureBox onCaptured={() => {}} />);
  await box.fill('Buy rope ');
  await page.getByRole('button', { name: 'Dictate' }).click();
  const sendKey = page.getByRole('button', { name: 'Capture' });
  await sendKey.click();
  await expect.element(sendKey).toHaveAttribute('aria-busy', 'true');
  if (typed) await userEvent.type(box, typed);
  expect(sent()).toEqual([]);
  hear('tar');
  await expect.element(sendKey).toHaveAttribute('aria-busy', 'false');
  expect(sent()).toEqual(typed ? [] : ['todo: Buy rope tar']);
  await expect.element(box).toHaveValue(typed && 'Buy rope and tar');
  waiting.shift()?.accept();
  await box.fill('');
});

test('a to-do goes to the server whose lists are open, whichever another tab has chosen since', async () => {
  const [boat, quay] = ['https://boat.test', 'https://quay.test'];
  pairPage({ base: boat }, { base: quay });
  noteSource('/org', boat);
  await render(<CaptureBox onCaptured={() => {}} />);
  await switchPairing(quay);
  await send('Buy rope');
  expect(captureToOrg).toHaveBeenCalledWith('Buy rope', 'todo', { server: boat });
  waiting.shift()?.accept();
  localStorage.clear();
});
