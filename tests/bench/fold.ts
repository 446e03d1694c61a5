/*
 * Folds a long run of replace events into the last of 500 messages and times this at two lengths,
 * each run starting from the same state.
 */
import { emptyThread, foldEvent, type ThreadLiveState } from '~/core/thread/state';
import { type Figure, timeOf } from './figures';
import { benchMessage, benchTalk } from './talk';

const arrival = { at: 0, latency: 0 };

function grow(state: ThreadLiveState, events: number): void {
  const last = state.messages.length - 1;
  let text = '';
  let thread = state;
  for (let at = 0; at < events; at += 1) {
    // Each event carries the whole text so far, so the 1,000th brings 5,000 characters and the
    // 10,000th brings 50,000.
    text += 'word ';
    thread = foldEvent(thread, 'message', { op: 'replace', message: benchMessage(last, text) }, arrival);
  }
  if (thread.messages.length !== state.messages.length) throw new Error('The message was not replaced.');
}

/** Ten times the events of a growing reply, against a tenth of them. */
export async function threadFold(): Promise<Figure[]> {
  const state = { ...emptyThread, messages: benchTalk(500), loaded: true };
  const baseline = await timeOf(() => grow(state, 1_000), { calls: 30 });
  const value = await timeOf(() => grow(state, 10_000), { calls: 3 });
  return [{ name: 'thread.fold', value, unit: 'ms', baseline }];
}
