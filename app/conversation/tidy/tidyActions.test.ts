/*
 * Runs the card's actions against a real store, with the server's answers held back until a test
 * releases them. A card can therefore be dismissed or replaced while its request is still open,
 * which is where the order of events matters.
 */
import { expect, test, vi } from 'vitest';
import { createStore } from '~/lib/store';
import type { Tidied } from '~/speech/tidy/services';
import { type HeldTidy, tidyActions } from './tidyActions';

/**
 * Has to look like raw speech to the offer's check, or `hold` returns false and no card opens.
 */
const messy = 'um, so i think i think we go';

function setUp() {
  const card = createStore<HeldTidy | null>(null);
  // Resolvers of the open requests, in the order in which they were made.
  const waiting: ((answer: Tidied) => void)[] = [];
  const deps = {
    settings: { on: true, person: 'Ann', chat: () => '' },
    tidyText: () => new Promise<Tidied>((resolve) => waiting.push(resolve)),
    take: vi.fn(() => 'held'),
    send: vi.fn(),
    put: vi.fn(),
    showNote: vi.fn(),
  };
  /** Answers the oldest open request. */
  const answer = async (tidy: string, why = '') => {
    // An empty `tidy` stands for an answer without a better version, so `why` then decides what
    // happens.
    waiting.shift()?.({ messy: tidy !== '', tidy, why, spoken: false });
    // Lets the promise callbacks in `request` and its caller finish before the test looks at the
    // results.
    await new Promise((resolve) => setImmediate(resolve));
  };
  return { ...deps, card, answer, actions: tidyActions(card, deps) };
}

test('words that the server finds clean, or cannot check, are sent as typed', async () => {
  const { actions, answer, card, send } = setUp();
  expect([actions.hold('See you at eight.'), actions.hold(messy)]).toEqual([false, true]);
  await answer('', 'failed');
  expect([send.mock.calls, card.get()]).toEqual([[[messy, 'held']], null]);
});

test('an answer that arrives after “Send as typed” changes nothing, not even the next card', async () => {
  const { actions, answer, card, send } = setUp();
  actions.hold(messy);
  actions.skip();
  // `take` gives both cards the id `held`, so only the identity of the card object shows that the
  // first answer is late.
  actions.hold(`${messy} now`);
  await answer('', 'clean');
  expect(send.mock.calls).toEqual([[messy, 'held']]);
  expect(card.get()).toMatchObject({ words: `${messy} now` });
});

test('another register replaces the tidied text, and a failed one keeps it', async () => {
  const { actions, answer, card, send, showNote } = setUp();
  actions.hold(messy);
  await answer('We go.');
  void actions.retidy('warm');
  await answer('We go, dear!');
  // A failed retry puts back the card from before it, so the warm text is what `sendTidy` finds.
  void actions.retidy('firm');
  await answer('', 'failed');
  expect(card.get()).toMatchObject({ intent: 'warm', busy: false });
  expect(showNote).toHaveBeenCalledWith('composer.tidy.couldNot');
  actions.sendTidy();
  expect(send.mock.calls).toEqual([['We go, dear!', 'held']]);
});

test('when the tidy key finds nothing, the words go back and are not held again on their next send', async () => {
  const { actions, answer, send, put, showNote } = setUp();
  void actions.tidyNow(messy);
  await answer('', 'unchanged');
  expect([put.mock.calls, showNote.mock.calls]).toEqual([[[messy, 'held']], [['composer.tidy.nothing']]]);
  // Putting the words back marked them as vetted, which makes `hold` let them pass.
  expect(actions.hold(messy)).toBe(false);
  expect(send).not.toHaveBeenCalled();
});
