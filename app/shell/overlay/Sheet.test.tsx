/*
 * Drives real sheets and menus in a browser, mostly with the keys and clicks a user would make.
 * Opener mounts its sheet only while its state is open, so closing means unmounting, and that is
 * when focus must return and the inert marks must go. Other tests redraw the same tree with
 * different props to change what is open.
 */
import { type ReactNode, useState } from 'react';
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from '~/shell/ui/render';
import { PopoverMenu } from './PopoverMenu';
import { Sheet } from './Sheet';

const ignore = () => {};
const isInert = (text: string) => page.getByText(text, { exact: true }).element().closest('[inert]') !== null;

function Opener({ children }: { children: ReactNode }) {
  const [open, setOpen] = useState(false);
  return (
    <>
      <button type="button" onClick={() => setOpen(true)}>
        Open
      </button>
      {open && (
        <Sheet label="Sheet" closeTestId="close" onClose={() => setOpen(false)}>
          {children}
        </Sheet>
      )}
    </>
  );
}

test('a sheet’s opener gets the focus back', async () => {
  // The input takes the focus while the sheet mounts, so what has the focus afterwards can't be
  // taken for the opener.
  await render(
    <Opener>
      {/* biome-ignore lint/a11y/noAutofocus: as in the sheets that ask for a name */}
      <input autoFocus />
    </Opener>,
  );
  await page.getByText('Open').click();
  await expect.element(page.getByRole('textbox')).toHaveFocus();
  await userEvent.keyboard('{Escape}');
  await expect.element(page.getByText('Open')).toHaveFocus();
});

test('all behind the top sheet or menu is inert but live regions, whichever closes first', async () => {
  let at = 'page';
  const screen = (...open: string[]) => (
    <>
      <p key={at}>{at}</p>
      <p data-never-inert>notice</p>
      {open.map((name) => (
        <Sheet key={name} label={`${name} sheet`} onClose={ignore}>
          <p>{name}</p>
        </Sheet>
      ))}
      {open.length === 1 && (
        <PopoverMenu anchor={{ current: null }} label="menu" onClose={ignore}>
          <p>menu</p>
        </PopoverMenu>
      )}
    </>
  );
  const draw = await render(screen('lower', 'upper'));
  // Both sheets are portalled to the body, lower first, so upper holds it inert together with the
  // page.
  expect(['page', 'notice', 'lower', 'upper'].filter(isInert)).toEqual(['page', 'lower']);
  // With one sheet left the menu is drawn too: lower lets go of the page while the menu adds its
  // own hold on the page and on upper.
  await draw(screen('upper'));
  expect(['page', 'notice', 'upper', 'menu'].filter(isInert)).toEqual(['page', 'upper']);
  // A new key makes React replace the paragraph, so the observers have to find an element that was
  // never held.
  at = 'next page';
  await draw(screen('upper'));
  expect(isInert(at)).toBe(true);
  await draw(screen());
  expect(document.querySelector('[inert]')).toBeNull();
});

test('a sheet is headed by its label and closes with the key in its head', async () => {
  await render(<Opener>Body</Opener>);
  await page.getByText('Open').click();
  await expect.element(page.getByRole('heading', { name: 'Sheet' })).toBeVisible();
  await page.getByRole('button', { name: 'Close' }).click();
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();
});

test('Escape goes back through a sheet’s pages, also one that it opened with, and then closes it', async () => {
  const pressed = vi.fn();
  const sheet = (onBack?: () => void) => (
    <Sheet label="Sheet" onBack={onBack} onClose={() => pressed('close')}>
      Body
    </Sheet>
  );
  const draw = await render(sheet(() => pressed('back')));
  await userEvent.keyboard('{Escape}');
  // The sheet stays mounted and only loses onBack, so the next Escape must follow the latest
  // props.
  await draw(sheet());
  await userEvent.keyboard('{Escape}');
  expect(pressed.mock.calls).toEqual([['back'], ['close']]);
});
