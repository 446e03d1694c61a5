/*
 * Checks the tab order around a toast that stands after three buttons in the page.
 */
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from '~/shell/ui/render';
import { Toast } from './Toast';

test('the first Tab leads to a toast’s Undo, and the next goes on from where the focus was', async () => {
  const ignore = () => {};
  await render(
    <>
      {['One', 'Two', 'Three'].map((name) => (
        <button key={name} type="button">
          {name}
        </button>
      ))}
      <Toast onUndo={ignore} onDismiss={ignore}>
        Archived
      </Toast>
    </>,
  );
  page.getByText('One').element().focus();
  // From One, Tab jumps to the toast, then returns to Two. After Three, Undo comes in plain
  // document order.
  for (const name of ['Undo', 'Dismiss', 'Two', 'Three', 'Undo']) {
    await userEvent.keyboard('{Tab}');
    await expect.element(page.getByRole('button', { name })).toHaveFocus();
  }
});
