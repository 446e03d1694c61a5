import { MemoryRouter } from 'react-router';
import { afterEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { serverKeyAt } from '~/core/net/routing/byServer';
import { findMovedServer } from '~/core/net/routing/moved';
import { useServersInUse } from '~/core/pairing/pairingHooks';
import { wireCore } from '~/core/wire';
import { render } from '~/shell/ui/render';
import { InOrgListenProvider, InSpeechProvider } from '~/speech/store/SpeechProvider';
import { changeChoices, useNewChatChoices } from './choices';
import { NewChatScreen } from './NewChatScreen';

wireCore();
afterEach(() => localStorage.clear());

const boat = 'https://boat.test';
const moved = 'https://quay.test';
const lookup = 'https://lookup.test/boat';

function Screen() {
  const servers = useServersInUse();
  const known = useNewChatChoices();
  if (!known) return null;
  return <NewChatScreen key={serverKeyAt(known.choices.server)} choices={known.choices} servers={servers} />;
}

test('a half-written chat and its focus stay while the server moves, and Send finds it', async () => {
  const asked: string[] = [];
  vi.stubGlobal('fetch', async (url: string) => {
    if (url.endsWith('/ask')) asked.push(url);
    return Response.json(url === lookup ? { url: moved } : { sessions: [] });
  });
  const pairing = (base: string, more = {}) => ({ token: base, server: { base, ...more } });
  localStorage.setItem('mivora.chat.baseUrl', 'https://home.test');
  localStorage.setItem('mivora.chat.device', JSON.stringify(pairing('https://home.test')));
  localStorage.setItem('mivora.chat.otherPairings', JSON.stringify([pairing(boat, { lookup })]));
  await render(
    <MemoryRouter initialEntries={[`/new?server=${boat}`]}>
      <InSpeechProvider value>
        <InOrgListenProvider value>
          <Screen />
        </InOrgListenProvider>
      </InSpeechProvider>
    </MemoryRouter>,
  );
  const box = page.getByRole('textbox');
  await box.fill('Check the moorings');
  // What was chosen since the last key press counts in this tab alone.
  changeChoices(({ form }) => ({ form: { ...form, plan: true } }));
  expect(await findMovedServer(boat)).toBe(moved);
  await expect.element(box).toHaveFocus();
  await expect.element(box).toHaveValue('Check the moorings');
  await page.getByRole('button', { name: 'Send' }).click();
  await expect.poll(() => asked).toEqual([`${moved}/ask`]);
});
