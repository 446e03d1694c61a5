/*
 * Runs the new chat screen in a real browser page against local storage and a memory router. One
 * test moves the server under a half-written chat and checks that text, focus and the target of
 * Send survive; the other follows words from a thread through the waiting store into the box. Both
 * enter through `open`, which supplies the route and the speech contexts.
 */
import { MemoryRouter, parsePath } from 'react-router';
import { afterEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { serverKeyAt } from '~/core/net/routing/byServer';
import { findMovedServer } from '~/core/net/routing/moved';
import { useServersInUse } from '~/core/servers/pairingHooks';
import { newChatDraftKey, waitingStore } from '~/core/sessions/drafts/drafts';
import { wireCore } from '~/core/wire';
import { render } from '~/shell/ui/render';
import { InOrgListenProvider, InSpeechProvider } from '~/speech/store/SpeechProvider';
import { changeChoices, useNewChatChoices } from './choices';
import { NewChatScreen } from './NewChatScreen';
import { newChatWith } from './route';

wireCore();
// Pairings and other stored values would otherwise carry over into the next test.
afterEach(() => localStorage.clear());

const boat = 'https://boat.test';
const moved = 'https://quay.test';
const lookup = 'https://lookup.test/boat';

/**
 * React mounts the screen anew when its key changes. The first test therefore needs the key to
 * stay the same across the move, or the box would lose its focus.
 */
function Screen() {
  const servers = useServersInUse();
  const known = useNewChatChoices();
  if (!known) return null;
  return <NewChatScreen key={serverKeyAt(known.choices.server)} choices={known.choices} servers={servers} />;
}

/**
 * The path is split by `parsePath` so that its query arrives as the location's search, beside the
 * state.
 */
const open = (path: string, state?: object) =>
  render(
    <MemoryRouter initialEntries={[{ ...parsePath(path), state }]}>
      <InSpeechProvider value>
        <InOrgListenProvider value>
          <Screen />
        </InOrgListenProvider>
      </InSpeechProvider>
    </MemoryRouter>,
  );

test('a half-written chat and its focus stay while the server moves, and Send finds it', async () => {
  const asked: string[] = [];
  // The lookup address answers with the new server; every other request gets an empty session
  // list. Only addresses ending in `/ask` are recorded, so background requests do not disturb the
  // last check.
  vi.stubGlobal('fetch', async (url: string) => {
    if (url.endsWith('/ask')) asked.push(url);
    return Response.json(url === lookup ? { url: moved } : { sessions: [] });
  });
  const pairing = (base: string, more = {}) => ({ token: base, server: { base, ...more } });
  localStorage.setItem('mivora.chat.baseUrl', 'https://home.test');
  localStorage.setItem('mivora.chat.device', JSON.stringify(pairing('https://home.test')));
  // The lookup address is stored with this pairing alone, and is what the stubbed `fetch`
  // recognises.
  localStorage.setItem('mivora.chat.otherPairings', JSON.stringify([pairing(boat, { lookup })]));
  await open(`/new?server=${boat}`);
  const box = page.getByRole('textbox');
  await box.fill('Check the moorings');
  // What was chosen since the last key press counts in this tab alone.
  changeChoices(({ form }) => ({ form: { ...form, plan: true } }));
  // Awaiting the move here ensures that the checks on the box run after it, not before.
  expect(await findMovedServer(boat)).toBe(moved);
  await expect.element(box).toHaveFocus();
  await expect.element(box).toHaveValue('Check the moorings');
  await page.getByRole('button', { name: 'Send' }).click();
  // Compares the whole list, so a second request or one to the old server would fail the test.
  await expect.poll(() => asked).toEqual([`${moved}/ask`]);
});

test('words from a thread wait beside the box until the new chat has loaded, and then stand in it', async () => {
  const { path, state } = newChatWith('Plant the beans', 'garden');
  // Reads the store afresh at each call, which lets the same helper check it before and after
  // loading.
  const waiting = () => waitingStore(newChatDraftKey).get();
  expect(waiting()).toMatchObject([{ text: 'Plant the beans' }]);
  await open(path, state);
  await expect.element(page.getByRole('textbox')).toHaveValue('Plant the beans');
  // The words must leave the store once the box holds them, or they would still be waiting for a
  // later chat.
  expect(waiting()).toEqual([]);
});
