/*
 * Each case renders a search box, dispatches one keydown on it and reads from the focus whether
 * the keyboard was closed: the body has it after a blur, the field if nothing happened. The
 * boolean in each row says whether the field keeps it.
 */
import type { ReactNode } from 'react';
import { expect, onTestFinished, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { installDpad } from '~/shell/dpad/dpad';
import { render } from '~/shell/ui/render';
import { closeKeyboardOnSearch } from './searchKey';

const enter = { key: 'Enter', keyCode: 13 };
const box = <input type="search" />;

interface Case {
  press?: KeyboardEventInit;
  of?: ReactNode;
  pointer?: string;
}

test.each<[string, Case, boolean]>([
  ['closes the keyboard', {}, false],
  ['closes it though the last word is still underlined', { press: { ...enter, isComposing: true } }, false],
  ['does not where Enter confirms a word', { press: { ...enter, keyCode: 229 } }, true],
  [
    'does not where the box uses Enter itself',
    { of: <input type="search" onKeyDown={(e) => e.preventDefault()} /> },
    true,
  ],
  ['does not in a form, which it submits', { of: <form>{box}</form> }, true],
  ['does not on a laptop with a low window', { pointer: 'fine' }, true],
])('the search key %s', async (_, { press = enter, of = box, pointer = 'coarse' }, staysOpen) => {
  vi.stubGlobal('visualViewport', { height: window.innerHeight / 2 });
  // Answers by the word in the query: with `coarse`, a query for a coarse pointer matches, and
  // with `fine` it does not.
  vi.stubGlobal('matchMedia', (query: string) => ({ matches: query.includes(pointer) }));
  onTestFinished(() => void vi.unstubAllGlobals());
  onTestFinished(closeKeyboardOnSearch());
  // On phones it is there, too. It gives the focus to a control when Enter is pressed on nothing.
  onTestFinished(installDpad(true));
  await render(
    <>
      {of}
      <button type="button">Found</button>
    </>,
  );
  const field = page.getByRole('searchbox').element() as HTMLElement;
  field.focus();
  // It must bubble, as the listener is on `window`, and be cancelable, or the box's own
  // `preventDefault` would leave `defaultPrevented` false.
  field.dispatchEvent(new KeyboardEvent('keydown', { ...press, bubbles: true, cancelable: true }));
  expect(document.activeElement).toBe(staysOpen ? field : document.body);
});
