/*
 * Drives the shared controls in a real browser with keyboard, pointer and layout, and checks what
 * reaches their callbacks. The handlers are mocks that change no props, so a control stays mounted
 * as it was drawn and repeated presses can be counted. Key sequences start from where the focus
 * is, so their order matters: a Tab more or less would send the later keys to another control.
 */
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { Field } from './Field';
import { Form } from './Form';
import { Confirm } from './feedback/Confirm';
import { Key } from './Key';
import { KeyRow } from './KeyRow';
import { render } from './render';
import { RangeRow } from './rows/RangeRow';
import { SelectRow } from './rows/SelectRow';
import { Tabs } from './tabs/Tabs';

test('a slider reports once on release, and not at all when it ends where it began', async () => {
  const onChange = vi.fn();
  await render(<RangeRow label="Level" value={0} min={-6} max={6} format={(n) => `${n} dB`} onChange={onChange} />);
  // `>3` repeats the keydown three times and leaves the key held: 0 goes to 3, which shows as text
  // but isn't reported yet.
  await userEvent.keyboard('{Tab}{ArrowRight>3}');
  await expect.element(page.getByRole('slider', { name: 'Level' })).toHaveAttribute('aria-valuetext', '3 dB');
  expect(onChange).not.toHaveBeenCalled();
  // The first release reports 3. Then one step right and one left cancel out, so letting go of
  // both adds no call.
  await userEvent.keyboard('{/ArrowRight}{ArrowRight>}{ArrowLeft>}{/ArrowRight}{/ArrowLeft}');
  expect(onChange.mock.calls).toEqual([[3]]);
});

test('a select keeps its values’ types, and does not pass an unlisted value off as the first option', async () => {
  const onChange = vi.fn();
  const options = [
    { value: 30, label: '30 days' },
    { value: null, label: 'Forever' },
  ];
  await render(<SelectRow label="Keep" hint="Then deleted" value={60} options={options} onChange={onChange} />);
  const select = page.getByRole('combobox', { name: 'Keep', exact: true });
  await expect.element(select).toHaveDisplayValue('60');
  await select.selectOptions('30 days');
  await select.selectOptions('Forever');
  // A DOM option holds only strings, so the number and the null must be mapped back from the
  // options.
  expect(onChange.mock.calls).toEqual([[30], [null]]);
});

test('tabs keep the selected one in view, and are one tab stop that arrow keys move through', async () => {
  const onChange = vi.fn();
  const tabs = ['Music', 'Podcasts', 'Books', 'Practice', 'Watch'].map((label) => ({ value: label, label }));
  await render(
    <div style={{ width: 200 }}>
      <Tabs label="Media" value="Watch" tabs={tabs} onChange={onChange} />
    </div>,
  );
  // The last tab is selected in a box 200 px wide, so the row must have scrolled to its end. The
  // spare pixel allows for fractional widths.
  expect(page.getByRole('tab', { name: 'Watch' }).element().getBoundingClientRect().right).toBeLessThan(201);
  await expect.poll(() => document.querySelector('.scroll-strip-left')).not.toBeNull();
  expect(document.querySelector('.scroll-strip-right')).toBeNull();
  // Tab lands on the selected Watch, not on Music, so one step left is Practice.
  await userEvent.keyboard('{Tab}{ArrowLeft}{Enter}');
  expect(onChange.mock.calls).toEqual([['Practice']]);
});

test('a stray Enter or Escape cancels a confirmation', async () => {
  const [onConfirm, onCancel] = [vi.fn(), vi.fn()];
  await render(
    <Confirm question="Delete it?" confirmLabel="Delete" danger onConfirm={onConfirm} onCancel={onCancel} />,
  );
  // Focus is never moved here: Enter meets Cancel, which took it on mounting. The mock leaves the
  // question open, so Escape counts as a second cancel.
  await userEvent.keyboard('{Enter}{Escape}');
  expect(onCancel).toHaveBeenCalledTimes(2);
  expect(onConfirm).not.toHaveBeenCalled();
});

test('while a form is on its way nothing in it can be changed, so that no word is lost, but it can be cancelled', async () => {
  const [onSubmit, onCancel] = [vi.fn(), vi.fn()];
  await render(
    <Form busy onSubmit={onSubmit}>
      <Field label="Name" defaultValue="Tides" />
      <KeyRow>
        <Key onClick={onCancel}>Cancel</Key>
      </KeyRow>
    </Form>,
  );
  // The typing and the first Enter go to the field, the second Enter to Cancel, which `KeyRow`
  // exempts from the form's waiting.
  await userEvent.keyboard('{Tab}more{Enter}{Tab}{Enter}');
  await expect.element(page.getByLabelText('Name')).toHaveValue('Tides');
  expect([onSubmit.mock.calls.length, onCancel.mock.calls.length]).toEqual([0, 1]);
});

test('a key that waits, or that its own press has brought to its limit, keeps the focus and ignores presses', async () => {
  const [onSubmit, onClick] = [vi.fn((event) => event.preventDefault()), vi.fn()];
  const form = (waits: boolean, isLast = false) => (
    <form onSubmit={onSubmit}>
      <input aria-label="Name" />
      <Key type="submit" waits={waits}>
        Save
      </Key>
      <Key disabled={isLast} onClick={onClick}>
        Louder
      </Key>
    </form>
  );
  const rerender = await render(form(true));
  // Enter in the input would submit through the Save key, so that way is tried as well as pressing
  // Save itself.
  await userEvent.keyboard('{Tab}{Enter}{Tab}{Enter} ');
  await expect.element(page.getByRole('button', { name: 'Save' })).toHaveFocus();
  expect(onSubmit).not.toHaveBeenCalled();

  await rerender(form(false));
  await userEvent.keyboard('{Enter}{Tab}{Enter}');
  // Louder reaches its limit while it has the focus. The next Enter must not add to its one click.
  await rerender(form(false, true));
  await userEvent.keyboard('{Enter}');
  await expect.element(page.getByRole('button', { name: 'Louder' })).toHaveFocus();
  expect([onSubmit.mock.calls.length, onClick.mock.calls.length]).toEqual([1, 1]);
});
