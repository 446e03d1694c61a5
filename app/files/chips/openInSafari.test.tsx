/*
 * Checks that in Safari a press opens the tab within the click itself, whether it comes from a
 * chip, the text sheet or a path. `PathKey` stands in for a link in a message and leads through
 * `openSessionPath`; a video needs no tab there, because it goes to the viewer.
 */
import type { ReactNode } from 'react';
import { MemoryRouter } from 'react-router';
import { afterEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from '~/lib/testing/render';
import { FileChipList } from './FileChipList';
import { openSessionPath, useOpening } from './openSessionPath';
import { TextFileSheet } from './TextFileSheet';

afterEach(() => {
  vi.restoreAllMocks();
  vi.unstubAllGlobals();
});

function PathKey({ kind }: { kind: string }) {
  const [, open] = useOpening((followed) => openSessionPath('t', { kind, path: '/a', name: 'a' }, followed));
  return (
    <button type="button" onClick={open}>
      Open
    </button>
  );
}

test.each<[what: string, key: ReactNode, tabs: number]>([
  ['a file chip', <FileChipList key="" chips={[{ key: 'a', name: 'a.pdf', path: '/a.pdf' }]} />, 1],
  ['the key of a text file', <TextFileSheet key="" file={{ session: 't', path: '/a', name: 'a' }} />, 1],
  ['a path to a PDF', <PathKey key="" kind="other" />, 1],
  ['a path to a video', <PathKey key="" kind="video" />, 0],
])('in Safari, %s opens its tab before any answer has come, if it needs one', async (_, key, tabs) => {
  // These requests never settle, so a tab that is counted can't have waited for an answer.
  vi.stubGlobal('fetch', () => new Promise(() => {}));
  vi.spyOn(navigator, 'vendor', 'get').mockReturnValue('Apple Computer, Inc.');
  const opened = vi.spyOn(window, 'open').mockReturnValue(null);
  await render(<MemoryRouter>{key}</MemoryRouter>);
  const button = page.getByRole('button', { name: 'Open' }).element();
  // A direct DOM click with no await before the count: code that opened the tab later would fail
  // here.
  (button as HTMLElement).click();
  expect(opened).toHaveBeenCalledTimes(tabs);
});
