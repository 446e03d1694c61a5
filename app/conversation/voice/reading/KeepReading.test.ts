/*
 * Drives `KeepReading` through a send that happens during a reply, with plain stores for speech
 * and thread and mocks for the player. `afterSend` leaves the switch off with reply `r`
 * remembered. Each test then flips the switch and changes what is playing or what the thread
 * knows, since the outcome depends on that order.
 */
import * as v from 'valibot';
import { expect, onTestFinished, test, vi } from 'vitest';
import { speechNow } from '~/core/api/speech/speech';
import type { ServerMessage } from '~/core/model/messageTypes';
import { createStore } from '~/lib/store';
import { systemClock } from '~/lib/time';
import { KeepReading } from './KeepReading';

const reply = (spoken: object = {}): ServerMessage => ({
  id: 'r',
  role: 'assistant',
  at: 0,
  parts: [],
  spoken: { id: 7, ...spoken },
});
const stopped = reply({ resume: { sentence: 4, at_s: 9, dur_s: 20 } });

/** The reply is being read, and the user sends a message. */
function afterSend(lifted = false) {
  // `lifted` decides what follows `keepReading`: if true, `toggle` is done, and if false, it goes
  // on to wait for a place to replay from.
  const answer = { out: 0, error: '', lifted };
  const speech = createStore({ now: v.parse(speechNow, { live: true, session: 's', turn: { id: 7, at: 1 } }) });
  const thread = createStore({ messages: [reply()], liveId: null });
  const player = { keepReading: vi.fn(async () => answer), replay: vi.fn(async () => answer), stop: vi.fn() };
  const keep = new KeepReading({ session: 's', clock: systemClock, speech, thread, ...player });
  onTestFinished(keep.start());
  const send = keep.beforeSend();
  send.sent('send-1');
  return {
    keep,
    send,
    player,
    play: (now: object) => speech.set({ now: v.parse(speechNow, now) }),
    learnStop: () => thread.set({ messages: [stopped], liveId: null }),
  };
}

test('turned on while the reply still plays, it asks the player to go on, and the next send keeps reading', async () => {
  const { keep, send, player, learnStop } = afterSend(true);
  expect(send.keep).toBe(false);
  await keep.toggle();
  // The place is known now, but no wait is open, so nothing is replayed.
  learnStop();
  expect(player.keepReading).toHaveBeenCalledOnce();
  expect(player.replay).not.toHaveBeenCalled();
  expect(keep.beforeSend().keep).toBe(true);
});

test('turned on after the reply stopped, it waits to learn where, and replays from there once', async () => {
  const { keep, player, play, learnStop } = afterSend();
  play({ live: false });
  await keep.toggle();
  expect(player.replay).not.toHaveBeenCalled();
  learnStop();
  // The first news ended the wait, so the second must not start another replay.
  learnStop();
  expect(player.replay.mock.calls).toEqual([[7, 4]]);
  await expect.poll(() => keep.state.get().busy).toBe(false);
  // The speech record doesn't show the replay yet.
  expect(keep.beforeSend().keep).toBe(true);
  // The call before used up the remembered replay, so this one finds nothing being read.
  expect(keep.beforeSend().keep).toBe(false);
});

test('turned off, it stops the old reply but not the new one, and another thread closes it', async () => {
  const { keep, player, play } = afterSend(true);
  await keep.toggle();
  await keep.toggle();
  expect(player.stop).toHaveBeenCalledOnce();

  await keep.toggle();
  // Turn 8 in the same session counts as a newer reply of this thread, so turning the switch off
  // leaves it playing.
  play({ live: true, session: 's', turn: { id: 8, at: 2 } });
  await keep.toggle();
  expect(player.stop).toHaveBeenCalledOnce();
  expect(keep.state.get().sent).not.toBeNull();
  play({ live: true, session: 'other', turn: { id: 9, at: 3 } });
  expect(keep.state.get().sent).toBeNull();
});
