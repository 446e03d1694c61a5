/*
 * Times foldEvent alone, without a page. Both sides fold 10,000 events, as 1 × 10,000 and 10 ×
 * 1,000, so a cost that rises with the number of events shows between them.
 */
import { foldEvent, initialThreadState, type ThreadLiveState } from '~/core/thread/state';
import { compareTenths, type Figure } from '../figures';
import { benchMessage, benchTalk } from './talk';

const arrival = { at: 0, latency: 0 };

function grow(state: ThreadLiveState, events: number): void {
  const last = state.messages.length - 1;
  let text = '';
  let thread = state;
  for (let at = 0; at < events; at += 1) {
    text += 'word ';
    // An event carries the whole text so far, not just the new word.
    thread = foldEvent(thread, 'message', { op: 'replace', message: benchMessage(last, text) }, arrival);
  }
  if (thread.messages.length !== state.messages.length) throw new Error('The message was not replaced.');
}

/** 10,000 events of a growing reply, against ten times 1,000. */
export async function threadFold(): Promise<Figure[]> {
  const state = { ...initialThreadState, messages: benchTalk(500), loaded: true };
  const growBy = (events: number, calls: number) => ({ run: () => grow(state, events), calls });
  return [await compareTenths('thread.fold', growBy(10_000, 1), growBy(1_000, 10))];
}
