/*
 * Mounts the ask bar in a browser page, types and presses there, then checks the screen, the calls
 * to `ask` and the stored draft. `show` fills the box `first` before it renders, and `Reader` lets
 * a test switch the bar to another key. The last two tests build their own tree: one needs a
 * note's bar whose server moves, the other a layout in which the bar can cover a button.
 */
import { useState } from 'react';
import { MemoryRouter, Route, Routes, useLocation } from 'react-router';
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { findMovedServer } from '~/core/net/routing/moved';
import { pairPage } from '~/core/pairing/testPairing';
import { boxOf } from '~/core/sessions/drafts/box';
import { readDraft } from '~/core/sessions/drafts/drafts';
import { wireCore } from '~/core/wire';
import { render } from '~/shell/ui/render';
import { AskAboutBar, type AskAboutBarProps, NoteAskBar } from './AskAboutBar';

/**
 * The title comes from the navigation state, so a heading on screen proves both that the route
 * changed and which title was passed along.
 */
const Chat = () => <h1>{useLocation().state.title}</h1>;

/**
 * Keeps the bar mounted while its key changes. `props` come last, so a test's own values replace
 * the defaults.
 */
function Reader(props: Partial<AskAboutBarProps>) {
  const [draftKey, setDraftKey] = useState('first');
  return (
    <main style={{ display: 'grid', gap: 48 }}>
      <button type="button" onClick={() => setDraftKey(draftKey === 'first' ? 'second' : 'first')}>
        Other heading
      </button>
      <AskAboutBar draftKey={draftKey} title="Tides" chats={[]} ask={async () => ({})} {...props} />
    </main>
  );
}

async function show(stored: string, props: Partial<AskAboutBarProps> = {}) {
  // Stored before the render, in the form of a sent message: `Why?`, a blank line and `Shared
  // file: /up/a.txt` come up as the words `Why?` and a chip for `a.txt`.
  boxOf('first').write(stored);
  await render(
    <MemoryRouter>
      <Routes>
        <Route path="/" element={<Reader {...props} />} />
        <Route path="/t/s1" element={<Chat />} />
      </Routes>
    </MemoryRouter>,
  );
}

const box = page.getByRole('textbox');
const sendKey = page.getByRole('button', { name: 'Start a chat about this' });

test('each key has its own draft of words and files', async () => {
  await show('Why?\n\nShared file: /up/a.txt');
  await expect.element(box).toHaveValue('Why?');
  await page.getByText('Other heading').click();
  await expect.element(box).toHaveValue('');
  await expect.element(page.getByText('a.txt')).not.toBeInTheDocument();
  await box.fill('  ');
  await expect.element(sendKey).toBeDisabled();
  await page.getByText('Other heading').click();
  await expect.element(page.getByText('a.txt')).toBeVisible();
  await expect.element(box).toHaveValue('Why?');
});

test('a failed question keeps the draft; a file alone is sent, and names the chat', async () => {
  // Fails once and then succeeds, so the second press shows that the draft outlived the failure.
  const ask = vi.fn().mockRejectedValueOnce(new Error('offline')).mockResolvedValue({ session: 's1' });
  await show('Shared file: /up/a.txt', { ask });
  await sendKey.click();
  await expect.element(page.getByRole('alert')).toHaveTextContent('offline');
  await sendKey.click();
  await expect.element(page.getByRole('heading')).toHaveTextContent('Tides: a.txt');
  expect(ask).toHaveBeenLastCalledWith('Shared file: /up/a.txt', undefined);
  expect(readDraft('first').text).toBe('');
});

test('a file whose upload ends during a send waits for the next question', async () => {
  const ask = async () => {
    // Runs while the question is under way, when `a.txt` has already left the box. So `late.txt`
    // alone remains.
    boxOf('first').attach(['/up/late.txt']);
    return { session: 's1' };
  };
  await show('Why?\n\nShared file: /up/a.txt', { ask, stay: true });
  await sendKey.click();
  await expect.element(box).toHaveValue('');
  await expect.element(page.getByText('late.txt')).toBeVisible();
  expect(readDraft('first').text).toBe('Shared file: /up/late.txt');
});

test('words that the page keeps are not sent, and with `stay` the chat is only linked', async () => {
  const ask = vi.fn(async () => ({ session: 's1' }));
  await show('', { ask, stay: true, local: (words) => words === 'A note' });
  // Both rounds end with an empty box. The count of calls below tells them apart: `local` takes
  // the first, `ask` gets the second.
  for (const words of ['A note', 'Shorten this']) {
    await box.fill(words);
    await userEvent.keyboard('{Control>}{Enter}{/Control}');
    await expect.element(box).toHaveValue('');
  }
  expect(ask).toHaveBeenCalledExactlyOnceWith('Shorten this', undefined);
  await expect.element(page.getByRole('link', { name: 'Open the chat' })).toHaveAttribute('href', '/t/s1');
});

test('a question that was begun before its server moved is found at both addresses, and sent whole', async () => {
  wireCore();
  const [boat, quay, lookup] = ['https://boat.test', 'https://quay.test', 'https://lookup.test/boat'];
  pairPage({ base: 'https://house.test' });
  const others = [{ token: 'boat', server: { base: boat, lookup } }];
  localStorage.setItem('mivora.chat.otherPairings', JSON.stringify(others));
  const asked: unknown[] = [];
  vi.stubGlobal('fetch', async (url: string, { body }: RequestInit = {}) => {
    // The address and the text go into one flat list, so the check at the end also fails if a
    // second question is sent.
    if (url.endsWith('/org/ask')) asked.push(url, JSON.parse(String(body)).text);
    return Response.json(url === lookup ? { url: quay } : {});
  });
  const file = { path: '/tides.org', at: 0 };
  // A change of server changes the `key`, so React mounts a new bar. The words must then come from
  // the stored draft, not from component state.
  const bar = (server: string) => (
    <MemoryRouter key={server}>
      <NoteAskBar place={file} findPlace={async () => file} server={server} />
    </MemoryRouter>
  );
  const draw = await render(bar(boat));
  await box.fill('When is');
  expect(await findMovedServer(boat)).toBe(quay);
  await box.fill('When is high water?');
  await draw(bar(quay));
  await draw(bar(boat));
  await sendKey.click();
  await expect.poll(() => asked).toEqual([`${quay}/org/ask`, 'When is high water?']);
  localStorage.clear();
});

test('the bar gives way to another field, and comes back once a press on what it covers has ended', async () => {
  const pressed = vi.fn();
  // `useInPageField` looks for fields in `.page > main`. The bar stands outside `main`, so its own
  // text box doesn't hide it.
  await render(
    <MemoryRouter>
      <div className="page">
        <main>
          <input aria-label="Find" />
          <button type="button" style={{ position: 'fixed', inset: 'auto 0 0', height: 120 }} onClick={pressed}>
            First result
          </button>
        </main>
        <div style={{ position: 'fixed', inset: 'auto 0 0', background: 'white' }}>
          <AskAboutBar draftKey="first" ask={async () => ({})} />
        </div>
      </div>
    </MemoryRouter>,
  );
  const ask = page.getByPlaceholder('Ask about this…');
  await expect.element(ask).toBeVisible();
  await page.getByLabelText('Find').click();
  await expect.element(ask).not.toBeVisible();
  // The press lasts through several 50 ms checks. If the bar came back as soon as `Find` lost the
  // focus, it would lie over the button before the release, and the click would be lost.
  await page.getByText('First result').click({ delay: 200 });
  expect(pressed).toHaveBeenCalledOnce();
  await expect.element(ask).toBeVisible();
});
