/*
 * Runs the whole document page in a browser against a faked server, and checks what the user sees
 * when a change is refused, lost, accepted or overtaken. The tests share a helper that opens a
 * document and taps its second paragraph. They then alter the server's copy, so the page learns of
 * a difference only by reading again.
 */
import { MemoryRouter } from 'react-router';
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { lateNews } from '~/core/notices/newsList';
import { pairPage } from '~/core/pairing/testPairing';
import { wireCore } from '~/core/wire';
import { setRetryRule } from '~/lib/async/worthRetry';
import { leaveAndReturn } from '~/lib/testing/leaveAndReturn';
import { render } from '~/shell/ui/render';
import { InSpeechProvider } from '~/speech/store/SpeechProvider';
import { DocPage } from './DocPage';
import { MarkdownDoc } from './MarkdownDoc';

const box = page.getByRole('textbox');
const rewriteKey = page.getByRole('button', { name: 'Rewrite this paragraph' });

/** Opens a document and chooses its second paragraph. `change` answers all that the page asks the server to do. */
async function choose(path: string, change: (body: Record<string, unknown>) => Promise<Response>) {
  wireCore();
  pairPage({ base: 'https://house.test' });
  // The stub answers with this same object on each read, so a test that assigns to it changes what
  // the next read returns, while the page keeps what it has.
  const doc = { path, title: 'Guide', text: 'Fish.\n\nRopes are blue.', mtime: 1 };
  vi.stubGlobal('fetch', async (url: string, { body }: RequestInit = {}) => {
    // Requests with a body are the ones that ask for something to be done; reads carry none and
    // never reach `change`.
    if (body) return change(JSON.parse(String(body)));
    return Response.json(new URL(url).pathname === '/doc/read' ? doc : {});
  });
  const draw = await render(
    <MemoryRouter>
      <InSpeechProvider value>
        <DocPage path={path} server="" />
      </InSpeechProvider>
    </MemoryRouter>,
  );
  // The tap finds its paragraph only once the document has loaded and been drawn, so this also
  // waits for the first read.
  await page.getByRole('article').getByText('Ropes are blue.').click();
  return { doc, draw };
}

async function writeRewrite() {
  await page.getByRole('button', { name: 'Paragraph actions' }).click();
  await page.getByRole('menuitem', { name: 'Rewrite…' }).click();
  await box.fill('Name the colours');
}

test('a rewrite of a paragraph that has gone is not sent, says so once, and goes to the one chosen next', async () => {
  const change = vi.fn(async () => Response.json({ session: 's1' }));
  const { doc } = await choose('/gone.md', change);
  await writeRewrite();
  // Only the server has the new text now. The page still shows the blue ropes, and has to notice
  // when the rewrite is pressed.
  Object.assign(doc, { text: 'Fish.\n\nRopes are red.', mtime: 2 });
  await rewriteKey.click();
  const gone = page.getByText('This paragraph has changed. Choose it again.');
  await expect.element(page.getByText('Ropes are red.')).toBeVisible();
  await expect.element(box).toHaveValue('Name the colours');
  // The count must settle at exactly 1, so a missing message and a doubled one both fail.
  await expect.poll(() => gone.elements().length).toBe(1);
  await page.getByText('Ropes are red.').click();
  await expect.element(gone).not.toBeInTheDocument();
  // Checked before the second press, which is the one that may send.
  expect(change).not.toHaveBeenCalled();
  await rewriteKey.click();
  await expect.element(page.getByText('Sent — the page updates when the change lands.')).toBeVisible();
});

test('a rewrite that fails after the user has left is not told as a chat', async () => {
  let refuse = () => {};
  const refusal = new Promise<Response>((resolve) => {
    refuse = () => resolve(Response.json({ error: 'The disk is full' }, { status: 500 }));
  });
  const change = vi.fn(() => refusal);
  const { draw } = await choose('/left.md', change);
  await writeRewrite();
  await rewriteKey.click();
  // The request must be out before the page is taken away, or there would be no failure to tell
  // of.
  await expect.poll(() => change.mock.calls.length).toBe(1);
  await draw(null);
  refuse();
  // The whole list is compared: one entry, named after the action and not after a chat.
  await expect.poll(() => lateNews.get().map(({ text }) => text)).toEqual(['Rewrite this paragraph: The disk is full']);
});

test('when the reading could not begin, the next press begins at the chosen paragraph, too', async () => {
  const change = vi.fn(async (_body: Record<string, unknown>) => Response.json({ error: 'No voice' }, { status: 500 }));
  await choose('/silent.md', change);
  const listen = page.getByTestId('listen-key');
  await listen.click();
  await expect.element(page.getByText('No voice')).toBeVisible();
  // The key has to be ready again, or the second press would do nothing.
  await expect.element(listen).toBeEnabled();
  await listen.click();
  await expect.poll(() => change.mock.calls.map(([{ line }]) => line)).toEqual([2, 2]);
});

test('a change whose answer was lost shows all the same', async () => {
  // The callback may use `doc` although it is still being assigned, because it runs only after the
  // menu click further down.
  const { doc } = await choose('/lost.md', async () => {
    // The server makes the change and then the connection fails, so only another read can show the
    // result.
    Object.assign(doc, { text: 'Fish.', mtime: 2 });
    throw new TypeError('Failed to fetch');
  });
  await page.getByRole('button', { name: 'Paragraph actions' }).click();
  await page.getByRole('menuitem', { name: 'Delete' }).click();
  await expect.element(page.getByRole('article').getByText('Ropes are blue.')).not.toBeInTheDocument();
});

test('a change that was accepted is said to come until its text is there', async () => {
  const { doc } = await choose('/shortened.md', async () => {
    // The next read shows the title.
    Object.assign(doc, { title: 'Read again', last_edit: { sha: 'a', at: 0, subject: 'An older change' } });
    return Response.json({ session: 's1' });
  });
  await page.getByRole('button', { name: 'Paragraph actions' }).click();
  await page.getByRole('menuitem', { name: 'Shorten' }).click();
  // The new title proves that a read came after the change. Only then does the next check mean
  // something: that read, with its old text, has not ended the waiting.
  await expect.element(page.getByRole('heading', { name: 'Read again' })).toBeVisible();
  await expect.element(page.getByText('Sent — the page updates when the change lands')).toBeVisible();
});

test('the morning after, a document shows what has become of it, but keeps what is selected', async () => {
  const { doc } = await choose('/night.md', vi.fn());
  // Keeps the stub that `choose` has set, since the next lines replace it and pass requests on to
  // it.
  const answer = fetch;
  let hasNetwork = false;
  const read = vi.fn();
  vi.stubGlobal('fetch', async (url: string, init?: RequestInit) => {
    // Counts attempts, including those that fail for want of a network.
    if (url.includes('/doc/read')) read();
    if (!hasNetwork) throw new TypeError('Failed to fetch');
    return answer(url, init);
  });
  // Tries again after 20 ms, so that the test needn't wait long; the returned function cancels a
  // try that is still to come.
  setRetryRule((_error, again) => {
    const timer = setTimeout(again, 20);
    return () => clearTimeout(timer);
  });
  const text = page.getByRole('article');
  Object.assign(doc, { text: 'Fish.\n\nRopes are red.', mtime: 2 });
  leaveAndReturn();
  // More than one attempt means that the first has failed and been repeated. The old text must
  // still stand then, without an alert.
  await expect.poll(() => read.mock.calls.length).toBeGreaterThan(1);
  await expect.element(text).toHaveTextContent('Ropes are blue.');
  expect(page.getByRole('alert').query()).toBeNull();
  hasNetwork = true;
  await expect.element(text).toHaveTextContent('Ropes are red.');

  getSelection()?.selectAllChildren(text.element());
  Object.assign(doc, { text: 'Fish.', mtime: 3 });
  // Starts the count afresh for the reads made while text is selected.
  read.mockClear();
  const readsOnReturn = () => {
    leaveAndReturn();
    return read.mock.calls.length;
  };
  // It begins a read once the one before has ended.
  await expect.poll(readsOnReturn).toBeGreaterThan(1);
  // A second read has begun, so the first has ended, and its new text has not replaced the
  // selected one.
  expect(String(getSelection())).toContain('Ropes are red.');
  getSelection()?.empty();
  // Each poll leaves and returns once more, now with nothing selected, until the page takes over
  // the shorter text.
  await expect.poll(() => readsOnReturn() && text.element().textContent).toBe('Fish.');
});

test('a list keeps the numbers that were written, and counts where all are the same', async () => {
  await render(<MarkdownDoc src={'3. Mai: Anreise\n12. Mai: Termin\n\nText\n\n1. One\n1. Two'} />);
  // 3 and 12 differ, so each item carries its written number. In 1 and 1 they are the same, so
  // none is set and the browser counts 1, 2.
  expect([...document.querySelectorAll('li')].map((item) => item.getAttribute('value'))).toEqual([
    '3',
    '12',
    null,
    null,
  ]);
});
