/*
 * Checks when a refused action's message scrolls into view: inside a sheet it does, on a bare page
 * it doesn't. The same form is drawn first alone and then in a sheet, with a paragraph of 900 px
 * that pushes the message below either viewport height.
 */
import { expect, onTestFinished, test } from 'vitest';
import { page } from 'vitest/browser';
import { useAction } from '~/lib/async/useAction';
import { Sheet } from '~/shell/overlay/Sheet';
import { KeyRow } from '~/shell/ui/KeyRow';
import { render } from '~/shell/ui/render';
import { ActionNote } from './ActionNote';

function NameForm() {
  const action = useAction();
  const refuse = () => Promise.reject(new Error('This name is taken.'));
  return (
    <>
      <button type="button" onClick={() => action.run('save', refuse)}>
        Save
      </button>
      <p style={{ height: 900 }}>People</p>
      <ActionNote of={action} />
      <KeyRow>Done</KeyRow>
    </>
  );
}

test.each([420, 600])(
  'in a sheet %s px high, each refusal comes into view; a page stays where it is',
  async (height) => {
    await page.viewport(390, height);
    // The viewport outlasts the test, so it is set back even after a failure.
    onTestFinished(() => page.viewport(390, 844));
    const [save, refusal] = [page.getByRole('button', { name: 'Save' }), page.getByRole('alert')];
    const draw = await render(<NameForm />);
    await save.click();
    await expect.element(refusal).not.toBeInViewport();

    await draw(
      <Sheet label="Group" onClose={() => {}}>
        <NameForm />
      </Sheet>,
    );
    for (const _ of ['once', 'again']) {
      // This scrolls back up to the key.
      await save.click();
      // Nor may it lie under the keys at the sheet's foot.
      const seen = () => {
        const { left, top, height } = refusal.element().getBoundingClientRect();
        // Hit testing returns the topmost element, so a message covered by the key row fails here.
        return document.elementFromPoint(left + 9, top + height / 2);
      };
      await expect.poll(seen).toBe(refusal.element());
    }

    // One that shows already moves nothing, or the next tap would hit something else.
    const sheet = page.getByRole('dialog').element();
    // After 8 px the line still shows, but a needless reveal would change `scrollTop`.
    sheet.scrollTop -= 8;
    const place = sheet.scrollTop;
    const last = refusal.element();
    // A DOM click doesn't scroll to the key first, as `save.click()` would.
    (save.element() as HTMLElement).click();
    // While no alert is drawn, `last` stands in, so the poll ends only at a new element.
    await expect.poll(() => refusal.query() ?? last).not.toBe(last);
    expect(sheet.scrollTop).toBe(place);
  },
);
