/*
 * Renders messages in a real browser page and checks what a reader can click, see and copy. Most
 * tests pass Markdown through `toSpeakableText` and then the renderer, inside a memory router
 * whose current path is printed on the page. Navigation within the app can thus be read from the
 * page, while `window.open` and the clipboard's `writeText` are replaced where a test would
 * otherwise reach outside.
 */
import { createMemoryRouter, RouterProvider, useLocation } from 'react-router';
import { expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { toSpeakableText } from '~/core/thread/spoken/speakable';
import { render } from '~/shell/ui/render';
import { DocFolderContext } from './contexts';
import { renderMessageText, renderWrittenText } from './renderMessageText';
import { ThreadLinkInterceptor } from './ThreadLinkInterceptor';

/**
 * An `output` element has the implicit role "status", by which the tests find the path.
 */
const Place = () => <output>{useLocation().pathname}</output>;

function Text({ markdown }: { markdown: string }) {
  return (
    <DocFolderContext value="/srv/app">
      <ThreadLinkInterceptor />
      <Place />
      <div className="line-text">{renderMessageText(toSpeakableText(markdown))}</div>
    </DocFolderContext>
  );
}

const show = (markdown: string) => {
  // The catch-all route keeps the message mounted wherever a link leads.
  const router = createMemoryRouter([{ path: '*', element: <Text markdown={markdown} /> }]);
  return render(<RouterProvider router={router} />);
};
const link = (name: string) => page.getByRole('link', { name });

test('links are opened by the shared opener, and only with an allowed scheme', async () => {
  const opened = vi.spyOn(window, 'open').mockReturnValue(null);
  await show(
    '[Guide](https://a.test/x), [trap](javascript:alert(1)), docs.example.com, [the plan](Pl%C3%A4ne%20im%20Mai.md) and ../plan.md',
  );
  await expect.element(link('Guide')).toHaveAttribute('rel', 'noreferrer');
  await link('Guide').click();
  expect(opened.mock.calls).toEqual([['https://a.test/x', '_blank', 'noopener,noreferrer']]);
  await expect.element(link('docs.example.com')).toHaveAttribute('href', 'https://docs.example.com');
  // There is no server to look paths up here, so a document is found by its name alone.
  await expect
    .element(link('../plan.md'))
    .toHaveAttribute('href', expect.stringMatching(/^\/doc\?path=%2Fsrv%2Fplan\.md&server=/));
  // The target is decoded before it is resolved against "/srv/app" and encoded once for the query.
  // Without the decoding, "%20" would turn into "%2520".
  await expect
    .element(link('the plan'))
    .toHaveAttribute('href', expect.stringContaining('?path=%2Fsrv%2Fapp%2FPl%C3%A4ne%20im%20Mai.md&'));
  // `query` doesn't wait, so this check has to follow the awaited ones, which prove that the
  // message has been rendered.
  expect(link('trap').query()).toBeNull();
});

test('a link to a thread opens it in the app', async () => {
  await show('[That chat](mivora://t/a%3Ab)');
  await link('That chat').click();
  await expect.element(page.getByRole('status')).toHaveTextContent('/t/a%3Ab');
  expect(window.__mivoraOpen?.('https://a.test')).toBe(false);
  // This starts with a slash like a path of the app, but a browser reads it as another host.
  expect(window.__mivoraOpen?.('//a.test')).toBe(false);
  expect(window.__mivoraOpen?.('/chats')).toBe(true);
  await expect.element(page.getByRole('status')).toHaveTextContent('/chats');
});

// U+202E reverses the display of what follows, so "txt.exe" after it would read as "exe.txt".
// Showing the code point in brackets reveals it.
test('marks that turn the order of a text around show in code and in the names of files', async () => {
  await show('Run `rm -rf ~ \u202e# safe` or:\n```\nls \u2066-l\n```\n[\u202etxt.exe](a/b.exe)');
  for (const shown of ['rm -rf ~ ⟨202E⟩# safe', 'ls ⟨2066⟩-l', '⟨202E⟩txt.exe']) {
    await expect.element(page.getByText(shown)).toBeVisible();
  }
});

test.each([
  ['an agent', renderMessageText],
  ['a person', renderWrittenText],
])('the lines of %s stay lines when they are pasted into an editor without their styles', async (_, renderText) => {
  // The address splits the text into several pieces, so line breaks on both sides of a link are
  // covered, as is a blank line.
  const lines = 'Tides:\nhttps://a.test/x and\nthe table\n\nHigh water';
  await render(
    <>
      <p className="line-text">{renderText(lines)}</p>
      <textarea />
    </>,
  );
  // The result is in document order, whatever the order in the selector: the paragraph, then the
  // textarea.
  const [text, box] = document.querySelectorAll<HTMLElement>('.line-text, textarea');
  getSelection()?.selectAllChildren(text as Node);
  await userEvent.copy();
  // The listener must be in place before the paste. It reads the HTML from the event, as a
  // textarea itself takes plain text.
  const pasted = new Promise<string>((done) => {
    box?.addEventListener('paste', ({ clipboardData }) => done(clipboardData?.getData('text/html') ?? ''));
  });
  box?.focus();
  await userEvent.paste();
  // The element has to be in the document, because `innerText` gives line breaks only for rendered
  // elements.
  const editor = document.body.appendChild(document.createElement('div'));
  onTestFinished(() => editor.remove());
  // Without classes and styles, line breaks that rest on CSS `white-space` collapse, so the lines
  // must come from the markup itself.
  editor.innerHTML = (await pasted).replace(/ (?:class|style)="[^"]*"/g, '');
  // biome-ignore lint/performance/useDomNodeTextContent: only this has the lines
  expect(editor.innerText).toBe(lines);
});

test('code is copied unchanged, and a table keeps its columns', async () => {
  const copied = vi.spyOn(navigator.clipboard, 'writeText').mockResolvedValue();
  await show('Run:\n```sh\nls  -l\n\ncd a\n```\n| part | s |\n|:--|--:|\n| `a\\|b` | **2** |\n| c |');
  await page.getByRole('button', { name: 'Copy code' }).click();
  // The double blank and the empty line survive, but the language "sh" and the fences are left
  // out.
  expect(copied).toHaveBeenCalledWith('ls  -l\n\ncd a');
  await expect.element(page.getByRole('button', { name: 'Copied' })).toBeVisible();
  const cells = [...document.querySelectorAll('td')];
  // The row "| c |" is one cell short and is filled up with an empty one. The escaped bar in the
  // first cell doesn't split it.
  expect(cells.map(({ textContent }) => textContent)).toEqual(['a|b', '2', 'c', '']);
  expect(getComputedStyle(cells[1] as Element).textAlign).toBe('end');
});

test('a cell shows emphasis, and the links, code and lines in it', async () => {
  await show('| a | b |\n|---|---|\n| **[Open](https://a.test/x)** | **`--force`** is *bad*<br>`<br>` |');
  await expect.element(link('Open')).toHaveAttribute('href', 'https://a.test/x');
  const cells = [...document.querySelectorAll('td')];
  expect(cells.map(({ textContent }) => textContent)).toEqual(['Open', '--force is bad<br>']);
  // The "<br>" in backticks is matched as code and stays text, so just the bare one becomes an
  // element. That element adds nothing to `textContent`, hence "bad<br>" above.
  expect(cells[1]?.querySelectorAll('br').length).toBe(1);
});
