/*
 * Checks that `ReadOnScreen` gives no reading credit while a sheet covers the conversation, and
 * reports the reply once after the sheet is removed. Time is driven by hand.
 */
import { createRef } from 'react';
import { expect, onTestFinished, test, vi } from 'vitest';
import type { MessageItem } from '~/conversation/timeline/timeline';
import { markIdsSeen } from '~/core/api/speech/heard';
import { useFeature } from '~/core/net/features/featureHooks';
import { createStore } from '~/lib/store';
import { Sheet } from '~/shell/overlay/Sheet';
import { render } from '~/shell/ui/render';
import { ReadOnScreen } from './ReadOnScreen';

// With `spy: true` the modules keep their real exports, wrapped as spies, so the test replaces
// only the functions it names.
vi.mock('~/core/api/speech/heard', { spy: true });
vi.mock('~/core/net/features/featureHooks', { spy: true });

/**
 * Assistant role, `unheard` and no live clock are what make the component consider a reply at all.
 */
const reply: MessageItem = {
  kind: 'message',
  session: 's',
  message: {
    id: 'm',
    role: 'assistant',
    at: 9,
    parts: [{ type: 'text', text: 'All is done.' }],
    spoken: { id: 1, unheard: true },
  },
  live: null,
};

test('a reply that arrives behind a sheet counts as read only once that has gone', async () => {
  // The component ticks with `setInterval` and measures with `performance.now`, so both must move
  // together. Other timers stay real.
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval', 'performance'] });
  onTestFinished(() => void vi.useRealTimers());
  // Without focus the component treats the user as not looking and credits nothing.
  vi.spyOn(document, 'hasFocus').mockReturnValue(true);
  vi.mocked(useFeature).mockReturnValue(true);
  vi.mocked(markIdsSeen).mockResolvedValue({ undo: false });
  const viewport = createRef<HTMLDivElement>();
  const timeline = createStore([reply]);
  const conversation = (isCovered: boolean) => (
    <>
      <div ref={viewport}>
        <p data-mid="m">All is done.</p>
        <ReadOnScreen viewport={viewport} timeline={timeline} />
      </div>
      {isCovered && (
        <Sheet label="Files" onClose={() => {}}>
          A picture
        </Sheet>
      )}
    </>
  );
  const rerender = await render(conversation(true));
  vi.advanceTimersByTime(10_000);
  expect(markIdsSeen).not.toHaveBeenCalled();
  await rerender(conversation(false));
  // Three words at four per second would take 0.75 s, which the minimum raises to 1.5 s. That is
  // six ticks of 250 ms, so two seconds suffice, and the two ticks left over would expose a
  // repeated report.
  vi.advanceTimersByTime(2_000);
  expect(vi.mocked(markIdsSeen).mock.calls).toEqual([[[1], expect.anything()]]);
});
