/*
 * Renders saved drafts in a real browser page against two paired servers whose replies come from a
 * stubbed fetch. The first test deletes a draft and undoes it through the callback that begin's
 * result receives. The second follows the navigation, and checks what becomes of words already
 * typed for a new chat.
 */
import { MemoryRouter, useLocation } from 'react-router';
import { afterAll, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { pairPage } from '~/core/pairing/testPairing';
import { draftStore, newChatDraftKey as key, waitingStore } from '~/core/sessions/drafts/drafts';
import { render } from '~/shell/ui/render';
import { SavedDrafts } from './SavedDrafts';

const [desk, boat] = ['Desk', 'Boat'].map((name) => ({ base: `https://${name.toLowerCase()}.test`, name }));
// Tells the type checker that both are defined; at run time the map above always gives two.
if (!desk || !boat) throw new Error();
pairPage(desk, boat);
// One reply for every request: the draft stands at the top level and also in a list, and its title
// names the host that was asked.
vi.stubGlobal('fetch', async (url: string) => {
  const draft = { id: '1', title: `Draft of ${new URL(url).hostname}`, text: 'Later', at: 1 };
  return Response.json({ ...draft, drafts: [draft] });
});
afterAll(() => localStorage.clear());

test('a deleted draft comes back with Undo', async () => {
  // Takes the place of the function that begin returns, so its calls show how the deletion went.
  const end = vi.fn();
  await render(
    <MemoryRouter>
      <SavedDrafts server={desk} begin={() => end} />
    </MemoryRouter>,
  );
  await page.getByRole('button', { name: 'Delete draft' }).click();
  await expect.poll(() => end.mock.lastCall).toMatchObject([{ ok: true }, expect.any(Function)]);
  await expect.element(page.getByText('Later')).not.toBeInTheDocument();
  // The second argument is the undo.
  end.mock.lastCall?.[1]();
  await expect.element(page.getByText('Later')).toBeVisible();
});

/**
 * An output element has the role "status", by which the test finds it.
 */
const Place = () => {
  const { pathname, search, state } = useLocation();
  return <output>{`${pathname}${search} ${state?.savedDraft?.title}`}</output>;
};

test('a saved draft opens a chat of its own server, and joins no words that are for another', async () => {
  await render(
    <MemoryRouter>
      {[desk, boat].map((server) => (
        <SavedDrafts key={server.base} server={server} begin={() => () => {}} />
      ))}
      <Place />
    </MemoryRouter>,
  );
  await expect.element(page.getByRole('region', { name: 'Saved drafts · Boat' })).toBeVisible();
  // These words are meant for an agent on Desk.
  const words = { text: 'Sum up May', at: 1, choices: { server: desk.base } };
  draftStore(key).set((draft) => ({ ...draft, ...words }) as typeof draft);
  const place = page.getByRole('status');

  // Desk has to come first: its draft leaves the words in the box, since they are for the same
  // server.
  await page.getByText('Draft of desk.test').click();
  await expect.element(place).toHaveTextContent('/new?server=https%3A%2F%2Fdesk.test Draft of desk.test');
  expect(draftStore(key).get().text).toBe('Sum up May');

  // Now the words are for another server, so they move to the waiting store with their choices,
  // and the box is empty.
  await page.getByText('Draft of boat.test').click();
  await expect.element(place).toHaveTextContent('/new?server=https%3A%2F%2Fboat.test Draft of boat.test');
  expect(draftStore(key).get().text).toBe('');
  expect(waitingStore(key).get()).toMatchObject([{ text: words.text, choices: words.choices }]);
});
