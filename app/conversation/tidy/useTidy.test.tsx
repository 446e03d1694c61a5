/*
 * Mounts the hook in a bare component, moves spoken words from the box to the card and back, and
 * checks that the box's record of unsent speech matches the text it then holds.
 */
import { useEffect } from 'react';
import { expect, test, vi } from 'vitest';
import { useComposer } from '~/composer/useComposer';
import { boxOf } from '~/core/sessions/drafts/box';
import { createStore } from '~/lib/store';
import { render } from '~/lib/testing/render';
import { tidyText } from '~/speech/tidy/services';
import { type Tidy, useTidy } from './useTidy';

// Spying keeps the real exports, and lets the test replace the answer of `tidyText` alone.
vi.mock('~/speech/tidy/services', { spy: true });

const timeline = createStore([]);

function Chat({ onTidy }: { onTidy: (tidy: Tidy) => void }) {
  const tidy = useTidy({ composer: useComposer('ann'), person: 'Ann', timeline, send: async () => {} });
  // Without a dependency list this runs after every render, so the last entry of `shown` is the
  // current state.
  useEffect(() => void onTidy(tidy));
  return null;
}

test.each([
  ['as they were', '', 'um so buy milk'],
  ['tidied', 'Buy milk.', 'Buy milk.'],
])('spoken words that come back from the card %s are not sent with the next ones', async (_, tidy, expected) => {
  const answer = { messy: tidy !== '', tidy, why: '', spoken: false };
  vi.mocked(tidyText).mockResolvedValue(answer);
  const box = boxOf('ann');
  box.take();
  box.put({ text: 'um so buy milk', unsent: ['um so buy milk'] });
  const shown: Tidy[] = [];
  await render(<Chat onTidy={(now) => shown.push(now)} />);
  shown.at(-1)?.tidyBox();
  // With an empty `tidy` this may pass before the answer arrives. Either `edit` or the answer then
  // returns the words.
  await expect.poll(() => shown.at(-1)?.held?.tidy ?? '').toBe(tidy);
  shown.at(-1)?.actions.edit();
  await expect.poll(box.text).toBe(expected);
  expect(box.message().unsent).toEqual([expected]);
});
