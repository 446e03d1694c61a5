/*
 * Plays the notes with two servers paired and looks at which address the speech request goes to.
 */
import { MemoryRouter } from 'react-router';
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { setSpeechServer } from '~/core/net/routing/pinnedServers';
import { pairPage } from '~/core/pairing/testPairing';
import { render } from '~/shell/ui/render';
import { WhatsNewSheet } from './WhatsNewSheet';

test('the notes are read by the server whose speech is followed', async () => {
  const fetched = vi.fn(async (_url: string) => Response.json({}));
  vi.stubGlobal('fetch', fetched);
  pairPage({ base: 'https://desk.test' }, { base: 'https://attic.test' });
  // Without this choice the sheet would fall back to the page's own server, and the test couldn't
  // tell the two apart.
  setSpeechServer('https://attic.test');
  await render(
    <MemoryRouter>
      <WhatsNewSheet welcome={false} news={[{ id: '2026-10-01', items: ['First'] }]} onClose={() => {}} />
    </MemoryRouter>,
  );
  await page.getByTestId('whats-new-play').click();
  // The request may start after the click has returned, so the calls are polled.
  await expect.poll(() => fetched.mock.calls.map(([url]) => url)).toContain('https://attic.test/speech/say');
});
