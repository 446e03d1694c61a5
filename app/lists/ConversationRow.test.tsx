/*
 * Renders one live row with a known state and with an unknown one, and compares the classes of
 * their dots.
 */
import { MemoryRouter } from 'react-router';
import { expect, test } from 'vitest';
import { render } from '~/shell/ui/render';
import { ConversationRow } from './ConversationRow';

test('a state that the lists do not know cannot dress a row as something else', async () => {
  const row = { session: 'a', title: 'Tides', live: true };
  await render(
    <MemoryRouter>
      <ConversationRow row={row} state="working" />
      <ConversationRow row={row} state="welcome-note-scrim" />
    </MemoryRouter>,
  );
  // The whole class attribute is compared, so a foreign word beside "dot" would fail.
  const dots = [...document.querySelectorAll('.dot')].map(({ className }) => className);
  expect(dots).toEqual(['dot working', 'dot live']);
});
