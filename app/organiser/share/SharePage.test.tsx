/*
 * Runs the share page in a browser with a stubbed server. `show` fills the waiting items, renders
 * the page and holds back the reply to /share until `answer` is called, so a test chooses whether
 * the job ends at once or while the user does something else.
 */
import { MemoryRouter } from 'react-router';
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { shareJob, waitingShares } from '~/core/native/files/shareIn';
import { pairPage } from '~/core/pairing/testPairing';
import { wireCore } from '~/core/wire';
import { render } from '~/shell/ui/render';
import { SharePage } from './SharePage';

const link = 'https://harbour.test/tide';
const item = (text: string) => ({ text, subject: '', quote: false, from: '', link: '', files: [], failed: 0 });
const key = (name: string) => page.getByRole('button', { name, exact: true });

/** Shows what was shared. The server has begun to play a link once the returned function is called. */
async function show(...texts: string[]) {
  wireCore();
  pairPage({ base: 'https://house.test' });
  waitingShares.set(texts.map(item));
  const played: string[] = [];
  let answer = () => {};
  const isAnswered = new Promise<void>((resolve) => {
    answer = resolve;
  });
  // The text is noted before the wait, so `played` fills even while the reply is held back. Other
  // requests get an empty object at once.
  vi.stubGlobal('fetch', async (url: string, { body }: RequestInit = {}) => {
    if (new URL(url).pathname === '/share') {
      played.push(JSON.parse(String(body)).text);
      await isAnswered;
    }
    return Response.json({});
  });
  await render(
    <MemoryRouter>
      <SharePage />
    </MemoryRouter>,
  );
  return { played, answer };
}

test('only the link is played; words that were shared before it stay', async () => {
  const { played, answer } = await show('Buy milk', link);
  answer();
  await key('Play it').click();
  await expect.poll(() => played).toEqual([link]);
  // The job is cleared last, after the accepted items are dropped, so the waiting items can then
  // be read without polling.
  await expect.poll(shareJob.get).toBeNull();
  await expect.element(page.getByText('Buy milk', { exact: true })).toBeVisible();
  expect(waitingShares.get()).toEqual([item('Buy milk')]);
});

test('who has opened something meanwhile finds what became of it, and no keys without an effect', async () => {
  const { answer } = await show(link);
  await key('Play it').click();
  // With this menu open the page stays and shows the offer as its note, instead of moving on to
  // /media.
  const menu = document.body.appendChild(document.createElement('div'));
  menu.role = 'menu';
  answer();
  await expect.element(page.getByText('Playing the link')).toBeVisible();
  await expect.element(key('New chat')).not.toBeInTheDocument();
});
