/*
 * Checks which replies `unheardReplies` picks from the end of a list, and when
 * `ReadOnScreenMarker` reports a reply as read. The marker gets its ticks by hand, without a real
 * clock or page, so a test sets how long each scroll position lasts. Both parts build their
 * messages with `reply`.
 */
import { expect, test, vi } from 'vitest';
import type { MessageItem } from '~/conversation/timeline/timeline';
import type { ServerMessage } from '~/core/model/messageTypes';
import type { Id } from '~/lib/data/fields';
import { ReadOnScreenMarker } from './ReadOnScreen';
import { unheardReplies } from './useHeardMarks';

const reply = (id: number, unheard: boolean, text = 'All is done.'): ServerMessage => ({
  id: `m${id}`,
  role: 'assistant',
  at: 0,
  parts: [{ type: 'text', text }],
  spoken: { id, unheard },
});
const own: ServerMessage = { id: 'own', role: 'user', at: 0, parts: [] };

// The walk goes from the newest message back. In the first case it takes 3 and 2, then ends at the
// user's message, so 1 is left out.
test.each([
  ['stop at the user’s message', [reply(1, true), own, reply(2, true), reply(3, true)], false, [2, 3]],
  ['stop at a heard reply of an agent', [reply(1, true), reply(2, false)], false, []],
  ['pass over a heard one in a room', [reply(1, true), reply(2, false)], true, [1]],
])('the unheard replies %s', (_, messages, isRoom, expected) => {
  expect(unheardReplies(messages, isRoom)).toEqual(expected);
});

/** A reply of 360 px at the top of a conversation, of which 240 px are visible. */
function watch(text?: string) {
  const marker = new ReadOnScreenMarker();
  const items: MessageItem[] = [{ kind: 'message', session: 's', message: reply(1, true, text), live: null }];
  const report = vi.fn(async (_ids: Id[]) => {});
  const stay = (seconds: number, scrollTop: number) => {
    const row = () => ({ top: -scrollTop, bottom: 360 - scrollTop });
    const screen = { scrollTop, height: 300, band: { top: 0, bottom: 240 }, row };
    for (let tick = 0; tick < seconds * 4; tick += 1) marker.tick(0.25, screen, items, report);
  };
  return { stay, report };
}

test.each(['word '.repeat(400), '単語'.repeat(400)])(
  'a long reply is reported once every slice has had its share, even if it was never visible whole',
  (text) => {
    const { stay, report } = watch(text);
    stay(200, 0);
    // Scrolled by 120, the row spans -120 to 240, so its lower 240 px show. Its middle 120 px were
    // in view before too.
    stay(33, 120);
    expect(report).not.toHaveBeenCalled();
    stay(5, 120);
    expect(report.mock.calls).toEqual([[[1]]]);
  },
);

test('flinging counts for nothing, and a failed report is sent again', async () => {
  const { stay, report } = watch();
  for (let fling = 0; fling < 40; fling += 1) stay(0.25, (fling % 2) * 120);
  expect(report).not.toHaveBeenCalled();

  report.mockRejectedValueOnce(new Error('offline'));
  stay(1, 0);
  stay(1, 120);
  // Lets the rejection settle before the next ticks, since `stay` runs all of its ticks without a
  // pause.
  await Promise.resolve();
  stay(1, 120);
  expect(report).toHaveBeenCalledTimes(2);
});
