/*
 * Drives the two tag sheets in a real browser page and checks what they hand to `onSave`: a change
 * with tags to add and remove, not a finished list. The sheet for one thread is tested with a
 * person and without, the bulk sheet with three rows whose tags overlap.
 */
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { fetchTags } from '~/core/api/conversations/sessionMarks';
import { render } from '~/shell/ui/render';
import { BulkTagsSheet } from './BulkTagsSheet';
import { TagsSheet } from './TagsSheet';

// With `spy` the module's real functions stay in place, but a test can still replace one, as the
// bulk test does with `fetchTags`.
vi.mock('~/core/api/conversations/sessionMarks', { spy: true });

const field = page.getByRole('textbox', { name: 'Add a tag' });
const save = page.getByRole('button', { name: 'Save' });

test('in a person’s chat tags go to the person first, and only what has changed is saved', async () => {
  const onSave = vi.fn();
  const person = { id: 'p', name: 'Ann', tags: ['crew'], labels: [] };
  await render(<TagsSheet session="s" title="Ann" tags={[]} person={person} onSave={onSave} onClose={() => {}} />);
  await expect.element(save).toBeDisabled();
  await field.fill('old friend');
  await save.click();
  await page.getByRole('radio', { name: 'This chat' }).click();
  // The field was not filled again, so the same typed text now goes to the chat instead of the
  // person.
  await save.click();
  // Typed text counts on saving without being added first, and its space becomes an underscore.
  const [none, friend] = [[], ['old_friend']].map((add) => ({ add, remove: [] }));
  expect(onSave.mock.calls).toEqual([
    [{ chat: none, person: friend, auto: none }],
    [{ chat: friend, person: none, auto: none }],
  ]);
  // A slash is not allowed in a tag, so the text gives none and blocks saving.
  await field.fill('a/b');
  await expect.element(save).toBeDisabled();
});

test('Enter adds the typed tag and then saves, but not while an input method composes', async () => {
  const onSave = vi.fn();
  await render(<TagsSheet session="s" title="Tides" tags={[]} onSave={onSave} onClose={() => {}} />);
  await field.fill('sea');
  await userEvent.keyboard('{Enter}');
  await expect.element(page.getByRole('button', { name: 'Remove sea' })).toBeVisible();
  // Browsers report key code 229 for keys that an input method handles. Listeners run before
  // `dispatchEvent` returns, so a wrong save would already show in the next line.
  field.element().dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', keyCode: 229, bubbles: true }));
  expect(onSave).not.toHaveBeenCalled();
  await userEvent.keyboard('{Enter}');
  expect(onSave).toHaveBeenCalledWith(expect.objectContaining({ chat: { add: ['sea'], remove: [] } }));
});

test('the bulk sheet shows how many rows carry a tag, and saves what is added and taken off', async () => {
  const onSave = vi.fn();
  vi.mocked(fetchTags).mockResolvedValue({ tags: [{ tag: 'c' }, { tag: 'sea' }] });
  const rows = [['c', 'a', 'b'], ['c', 'a'], ['c']].map((tags, index) => ({
    session: `s${index}`,
    title: '',
    tags,
  }));
  await render(<BulkTagsSheet title="3 threads" rows={rows} onSave={onSave} onClose={() => {}} />);
  await expect.element(page.getByText('#a 2 of 3')).toBeVisible();
  await page.getByRole('button', { name: 'Remove a' }).click();
  await page.getByRole('button', { name: 'Remove b' }).click();
  await page.getByRole('button', { name: 'Remove c' }).click();
  // `c` is in use too, but it was just taken off, so it is not offered again.
  await expect.element(page.getByRole('list', { name: 'Tags in use' })).toHaveTextContent(/^\+ #sea$/);
  // Whoever has changed their mind can type it.
  await field.fill('c');
  await expect.element(page.getByRole('button', { name: 'Add', exact: true })).toBeEnabled();
  await field.fill('b');
  await save.click();
  // `b` was taken off and then typed again, so it counts as added only. `c` was typed too, but `b`
  // replaced it in the field before saving, so it stays removed.
  expect(onSave).toHaveBeenCalledWith({ chat: { add: ['b'], remove: ['a', 'c'] } });
});
