/*
 * Renders the list with the real hook over a mocked drafts API, and checks that a deletion shows
 * before the server answers and is reversed if it fails.
 */
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { deleteSavedDraft } from '~/core/api/conversations/drafts';
import { render } from '~/shell/ui/render';
import { SavedDraftsList, useSavedDrafts } from './SavedDraftsList';

vi.mock('~/core/api/conversations/drafts', async (load) => ({
  ...(await load<object>()),
  fetchSavedDrafts: async () => ({
    drafts: [
      { id: 'a', title: 'Moon phases', text: 'Add them', at: 200 },
      { id: 'b', title: '', text: 'Slow backup', at: 100 },
    ],
  }),
  addSavedDraft: vi.fn(),
  deleteSavedDraft: vi.fn(),
}));

function Drafts() {
  const { drafts, load, remove } = useSavedDrafts('https://home.test');
  return <SavedDraftsList drafts={drafts} load={load} onOpen={() => {}} onDelete={remove} />;
}

test('a draft leaves at once, and returns to its place when the server does not delete it', async () => {
  let fail = (_: Error) => {};
  vi.mocked(deleteSavedDraft).mockReturnValue(
    new Promise((_, reject) => {
      // Keeping `reject` leaves the request pending, so the test can look at the list before the
      // failure arrives.
      fail = reject;
    }),
  );
  await render(<Drafts />);
  const first = page.getByTestId('saved-draft').first();
  await page.getByRole('button', { name: 'Delete draft' }).first().click();
  // The locator is evaluated anew each time, so it now finds draft `b`, whose empty title shows as
  // the fallback.
  await expect.element(first).toHaveTextContent('Untitled draft');
  fail(new Error('offline'));
  await expect.element(first).toHaveTextContent('Moon phases');
});
