/*
 * Plays spoken words and answers into a dictation on fake timers, then reads the card, the box and
 * what was sent. The first group dictates with the microphone opened by hand, so the check runs
 * beside the countdown and a doubt usually ends in a card. The second starts with
 * `listenOnLaunch(true)`, where the check comes before any countdown and its question is read
 * aloud. Stubs take the server's place, so each case picks its verdict and how late it comes.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import type { VoiceCheckRequest } from '~/core/api/speech/voiceInput';
import { sleep } from '~/lib/time';
import { testDictation, wait } from './testDictation';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

type Setup = Parameters<typeof testDictation>[0];

const messy = 'so i will be late';
const tidy = { on: true, person: 'Ann', chat: () => 'Them: Where are you?' };
/**
 * `spoken` follows `say`, which `confirm` passes and the background check doesn't. So the same
 * stub leads to a silent card in one place and to a question aloud in the other.
 */
const doubt = async ({ say }: VoiceCheckRequest) => ({ sure: false, gist: 'pull request', spoken: Boolean(say) });
const slowly = (sure: boolean) => () => sleep(4_000).then(() => ({ sure, gist: 'gist', spoken: false }));

describe('with the screen on', () => {
  async function dictated(words: string, setup: Setup) {
    const dictation = testDictation(setup);
    dictation.controller.listen();
    dictation.segment(words);
    await wait();
    return dictation;
  }

  test('a doubt stops the countdown and the listening, and Send sends the words as heard', async () => {
    const { state, controller, sent } = await dictated('pool request', {
      checkWords: true,
      deps: { voiceCheck: doubt },
    });
    await wait(10_000);
    expect(state()).toMatchObject({ listening: false, sendIn: 0, check: { phase: 'shown', gist: 'pull request' } });
    controller.checkSend();
    expect([sent, state().check]).toEqual([['pool request'], null]);
  });

  // The verdict comes at 4_000 ms, when the countdown is already over. At 3_500 nothing may have
  // gone yet, and the last 500 bring the answer.
  test.each([
    { sure: true, pressed: false, sent: ['hello'] },
    { sure: true, pressed: true, sent: [] },
    { sure: false, pressed: false, sent: [] },
  ])('a countdown that runs out waits for the check: %o', async ({ sure, pressed, sent }) => {
    const dictation = await dictated('hello', { checkWords: true, deps: { voiceCheck: slowly(sure) } });
    await wait(3_500);
    expect(dictation.sent).toEqual([]);
    // A press between the end of the countdown and the verdict still holds the words back, even if
    // the verdict is then "sure".
    if (pressed) dictation.press();
    await wait(500);
    expect(dictation.sent).toEqual(sent);
  });

  test('no card comes for words that were sent by hand meanwhile', async () => {
    const { box, state } = await dictated(messy, { tidy, checkWords: true, deps: { voiceCheck: slowly(true) } });
    // The empty box stands for the sending by hand. Without it, the sure verdict would go on to a
    // tidy offer for these messy words.
    box.set('');
    await wait(5_000);
    expect(state().check).toBeNull();
  });

  test('messy words to a person are offered tidied, and go only on a tap', async () => {
    // Without `checkWords`, `askServer` says "sure" without a request, so the tidy offer is the
    // only thing that can stop the countdown.
    const { state, controller, sent, deps } = await dictated(messy, { tidy });
    await wait(10_000);
    expect([sent, state().check]).toMatchObject([[], { phase: 'tidy', tidy: 'Tidy, plain.' }]);
    expect(await controller.retidy('warm')).toBe(true);
    controller.checkSendTidy();
    expect(sent).toEqual(['Tidy, warm.']);
    expect(deps.noteTidySent).toHaveBeenCalledExactlyOnceWith('s1', 'warm');
  });

  test('messy words to an agent are sent as they are', async () => {
    const { sent } = await dictated(messy, { tidy: { ...tidy, person: undefined } });
    await wait(3_000);
    expect(sent).toEqual([messy]);
  });

  test('with the screen off, a doubt is asked aloud', async () => {
    // The server is asked twice: first in the background without `say`, then by `confirm` with it,
    // once the screen is found dark.
    const deps = { voiceCheck: doubt, isScreenDark: async () => true };
    const { state } = await dictated('pool request', { checkWords: true, deps });
    expect(state().check?.phase).toBe('asking');
  });
});

describe('asked aloud', () => {
  async function asked(words: string, setup: Setup) {
    const dictation = testDictation(setup);
    dictation.controller.listenOnLaunch(true);
    await dictation.hear(words);
    return dictation;
  }
  const inDoubt = { checkWords: true, deps: { voiceCheck: doubt } };

  // "pull it" and "pulled request" are each taken as new words, which uses up the two attempts, so
  // the second goes out after a countdown without another question. Three empty answers outlast
  // the twelve seconds of listening, and the words stay in the box.
  test.each([
    { answers: ['Yes.'], sent: ['pool request'], box: '' },
    { answers: ['did you mean pull request', 'yes'], sent: ['pool request'], box: '' },
    { answers: [{ error: 'no-speech' }, 'Yes.'], sent: ['pool request'], box: '' },
    { answers: ['stop'], sent: [], box: 'pool request' },
    { answers: ['No, wait.'], sent: [], box: 'pool request' },
    { answers: ['No, for six.'], sent: [], box: 'pool request No, for six.' },
    { answers: ['no'], sent: [], box: '' },
    { answers: ['no', 'again', 'yes'], sent: ['again'], box: '' },
    { answers: ['pull it', 'pulled request'], sent: ['pulled request'], box: '' },
    { answers: ['pull comma really question mark', 'yes'], sent: ['pull, really?'], box: '' },
    { answers: ['Call Bob.'], sent: [], box: 'pool request Call Bob.' },
    { answers: ['', '', ''], sent: [], box: 'pool request' },
  ])('did you mean: $answers', async ({ answers, ...expected }) => {
    const { hear, sent, box, state, deps } = await asked('pool request', inDoubt);
    for (const answer of answers) {
      // Without the phone's speech, a question is taken to last at most 8_000 ms, so the
      // microphone is open by now.
      await wait(8_000);
      await hear(answer);
    }
    await wait(3_000);
    expect({ sent, box: box.get(), check: state().check }).toEqual({ ...expected, check: null });
    // “Not sent.”
    expect(deps.say).toHaveBeenCalledTimes(expected.box ? 1 : 0);
  });

  // After a failed microphone the card goes from "tidyAsking" to "tidy", so that a tap can still
  // answer.
  test.each([
    { answer: 'yes', sent: ['Tidy, plain.'], box: '', phase: undefined },
    { answer: 'send mine', sent: [messy], box: '', phase: undefined },
    { answer: 'cancel', sent: [], box: '', phase: undefined },
    { answer: 'No, not late.', sent: [], box: `${messy} No, not late.`, phase: undefined },
    { answer: { error: 'error_2' }, sent: [], box: messy, phase: 'tidy' },
  ])('send this one: $answer', async ({ answer, ...expected }) => {
    const { hear, sent, box, state } = await asked(messy, { tidy });
    await wait(8_000);
    await hear(answer);
    expect({ sent, box: box.get(), phase: state().check?.phase }).toEqual(expected);
  });

  test('listens a second after the phone has read the question, and Edit closes the microphone', async () => {
    const speech = { enabled: true, running: true, playing: true };
    const { isRecognising, controller } = await asked(messy, { tidy, deps: { speechStatus: async () => speech } });
    await wait(20_000);
    speech.playing = false;
    // Quiet counts from the look that first finds it, and looks are 250 ms apart. A full second of
    // it is therefore reached only at the next look.
    await wait(1_000);
    expect(isRecognising()).toBe(false);
    await wait(250);
    expect(isRecognising()).toBe(true);
    controller.checkEdit();
    await wait(1_000);
    expect(isRecognising()).toBe(false);
  });

  test('asks about the words as they are written, and sends those', async () => {
    const voiceCheck = vi.fn(doubt);
    const { hear, sent } = await asked('hello comma how are you question mark', {
      checkWords: true,
      deps: { voiceCheck },
    });
    await wait(8_000);
    await hear('yes');
    expect([voiceCheck.mock.lastCall?.[0].text, sent]).toEqual(['hello, how are you?', ['hello, how are you?']]);
  });

  // To a doubt, "cancel" works like "no": the words go, and the user can say them again. To a tidy
  // offer it ends the exchange.
  test.each([
    [{ tidy }, messy, false],
    [inDoubt, 'pool request', true],
  ])('“cancel” drops the words of %o, and then listens: %s', async (setup, words, listens) => {
    const { hear, sent, box, isRecognising, state, deps } = await asked(words, setup);
    await wait(8_000);
    await hear('cancel');
    expect([box.get(), isRecognising(), state().listening]).toEqual(['', listens, listens]);
    await wait(30_000);
    expect(sent).toEqual([]);
    expect(deps.screenOffIfCovered).toHaveBeenCalledTimes(listens ? 0 : 1);
  });

  // With no session or with speech off, `confirm` hands over to the plain countdown, and the check
  // beside it shows its doubt as a card.
  test.each([{ session: undefined }, { speechOff: true }])('never with %o', async (setup) => {
    const { state } = await asked('pool request', { ...inDoubt, ...setup });
    expect(state().check?.phase).toBe('shown');
  });
});
