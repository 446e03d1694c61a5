/*
 * Drives the thread finder's bar through a host component that holds the view and prints it as
 * JSON, then unmounts and remounts it to prove that the choices outlast the component.
 */
import { useState } from 'react';
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { readPickView } from '~/core/sessions/drafts/picker';
import { render } from '~/shell/ui/render';
import { ThreadPickBar } from './ThreadPickBar';

function Finder() {
  // Passed as a function, so React reads the stored view when the host mounts and not on later
  // renders.
  const [view, setView] = useState(readPickView);
  return (
    <>
      <ThreadPickBar view={view} setView={setView} query="" setQuery={() => {}} placeholder="Find" />
      <output>{JSON.stringify(view)}</output>
    </>
  );
}

test('the thread finder keeps its choices for the next time', async () => {
  const redraw = await render(<Finder />);
  await page.getByRole('button', { name: 'Agents' }).click();
  await page.getByRole('button', { name: 'Show: Everything' }).click();
  await expect.element(page.getByRole('menuitemradio', { name: 'Everything' })).toBeChecked();
  await page.getByRole('menuitemradio', { name: 'Live' }).click();
  expect(page.getByRole('menu').query()).toBeNull();
  await page.getByRole('button', { name: 'Sort: Most recent' }).click();
  await page.getByRole('menuitemradio', { name: 'By project' }).click();

  // Drawing null unmounts the host and drops its state, so the remounted one can get its choices
  // only from storage.
  await redraw(null);
  await redraw(<Finder />);
  const chosen = page.getByRole('status');
  await expect.element(chosen).toHaveTextContent('{"kind":"agents","show":"live","sort":"project"}');
  await page.getByRole('button', { name: 'Remove Live' }).click();
  await expect.element(chosen).toHaveTextContent('{"kind":"agents","show":"all","sort":"project"}');
  expect(readPickView().show).toBe('all');
  // A view left in storage would otherwise reach later tests that share it.
  localStorage.clear();
});
