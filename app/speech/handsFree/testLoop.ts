/*
 * Builds a hands-free loop for tests out of a microphone the test speaks into, a draft kept in a
 * composer box, and stubbed device functions. Words given to `mic.say` settle the promise that the
 * loop's `listen` call returned, and what the loop sends collects in `sent`. The pieces share
 * state in closures: `change` swaps in a new inputs object and hands it to the loop, while
 * `readAloudSince` reads that same variable. Helpers that fire an event also wait afterwards, so a
 * test can assert on the next line. A hearing must be open before `say` is called.
 */
import { vi } from 'vitest';
import { type ComposerText, createComposerText } from '~/composer/composerText';
import type { QuietListenResult } from '~/core/native/speech/listen';
import { systemClock, waitOn } from '~/lib/time';
import { registerQuestionForm } from '~/speech/answers/spokenAnswers';
import { DictatedText } from '~/speech/dictation/DictatedText';
import type { PhraseListener } from '~/speech/dictation/mic/phraseListener';
import { joinDictated } from '~/speech/dictation/spokenEditing';
import { channel, wait } from '~/speech/dictation/testDictation';
import { HandsFreeLoop } from './HandsFreeLoop';
import type { HandsFreeDeps, HandsFreeInputs } from './LoopContext';
import type { StoredDraft } from './MessageBox';

/** An event whose firing is over once the loop has dealt with it. */
function awaitedChannel<T = void>() {
  const { on, emit } = channel<T>();
  return {
    on,
    async emit(value: T) {
      emit(value);
      await wait();
    },
  };
}

/** A microphone that the test speaks into. */
function scriptedMic() {
  const [ready, speech, partial] = [awaitedChannel(), awaitedChannel(), awaitedChannel<string>()];
  const [cut, closed, nothing] = [awaitedChannel(), awaitedChannel(), awaitedChannel()];
  // Resolver of the hearing in progress. Its being set is what counts as an open microphone, for
  // `say` as well as for both `isOpen` functions.
  let answer: ((result: QuietListenResult) => void) | undefined;
  // Settles a hearing once: the resolver is dropped after use, so a `cancel` that follows a `stop`
  // changes nothing.
  const close = (result: QuietListenResult) => {
    answer?.(result);
    answer = undefined;
  };
  const mic = {
    /** Whether each hearing began with the chime. */
    chimes: [] as boolean[],
    opensAtOnce: true,
    /** What the server still writes down after the microphone was closed. */
    lateWords: '',
    isOpen: () => answer !== undefined,
    speech: speech.emit,
    partial: partial.emit,
    cut: cut.emit,
    closed: closed.emit,
    nothing: nothing.emit,
    /** The user goes on speaking between two hearings. */
    isBusy: false,
    // Throws when no hearing is open, so that a test fails at the sentence the loop would have
    // missed instead of at some later assertion.
    async say(text: string, error?: string) {
      if (!answer) throw new Error(`The microphone is closed, so “${text}” is not heard`);
      close({ text, error });
      await wait();
    },
    // Ends the hearing with empty text after the time has passed. It goes through `say`, so it
    // throws if the loop has closed the microphone meanwhile.
    async silence(ms: number) {
      await wait(ms);
      await mic.say('');
    },
  };
  const listener: PhraseListener = {
    // Holds one hearing at a time: a second call before the first is closed would replace the
    // resolver and leave the first promise pending. With `opensAtOnce` off, the test has to cope
    // without a ready event.
    listen({ chime }) {
      mic.chimes.push(chime);
      if (mic.opensAtOnce) void ready.emit();
      return new Promise((resolve) => {
        answer = resolve;
      });
    },
    // Stopping still delivers `lateWords` and no error, whereas cancelling delivers no text and
    // the error 'cancelled'.
    stop: () => close({ text: mic.lateWords }),
    cancel: () => close({ text: '', error: 'cancelled' }),
    isOpen: () => answer !== undefined,
    isBusy: () => mic.isBusy,
    close: async () => '',
    playCue() {},
    onReady: ready.on,
    onSpeech: speech.on,
    onPartial: partial.on,
    onCut: cut.on,
    onNothing: nothing.on,
    onClosed: closed.on,
  };
  return { mic, listener };
}

/** A draft that is nothing but what its box holds. */
export function draftIn(box: ComposerText): StoredDraft {
  // Empty parts are skipped, so adding "b" to an empty box gives "b" without leading blank lines,
  // and adding it to "a" gives "a", a blank line, then "b".
  const join = (...parts: string[]) => box.set(parts.filter(Boolean).join('\n\n'));
  const unsent: string[] = [];
  return {
    text: box.get,
    add(words) {
      unsent.push(words);
      join(box.get(), words);
    },
    continue(words) {
      unsent.push(words);
      box.set(joinDictated(box.get(), words));
    },
    noteUnsent: (phrases) => void unsent.push(...phrases),
    // Phrases are not removed from `unsent`; they stop counting once the box no longer contains
    // them word for word.
    hasUnsent: () => unsent.some((phrase) => box.get().includes(phrase)),
    makeRoom() {},
    takeUpUnsent() {},
    waitsForFiles: () => false,
    // Without an argument the whole box is taken and emptied; given words are only remembered.
    // Putting back places them before what was written meanwhile: "a" laid aside and "b" typed
    // gives "a", a blank line, "b". Each call of the returned function adds the text again.
    layAside(words) {
      const text = words ?? box.get();
      if (words === undefined) box.set('');
      return () => join(text, box.get());
    },
  };
}

/** A loop in a scripted conversation, with a scripted microphone unless another is given. Needs fake timers. */
export function testLoop(given: Partial<HandsFreeInputs> = {}, other?: PhraseListener) {
  const { mic, listener: scripted } = scriptedMic();
  const listener = other ?? scripted;
  const box = createComposerText();
  const draft = draftIn(box);
  const text = new DictatedText(box, { selection: () => null }, draft.noteUnsent);
  const presses = awaitedChannel();
  const phone = { enabled: false, running: true, playing: false };
  const sent: string[] = [];
  // When the reading last fell silent. The starting value makes `at < quietSince` false for every
  // real time, so nothing counts as read aloud until speech has been busy.
  let quietSince = Number.NEGATIVE_INFINITY;
  let dictated = (_words: string) => {};
  const deps = {
    clock: systemClock,
    claimMic: vi.fn<HandsFreeDeps['claimMic']>(),
    listener,
    // With `quietSince` at 5000, asking about 4000 gives the replies and asking about 5000 gives
    // none. `inputs` is declared further down, which works because it is set before the loop is
    // built.
    readAloudSince: (at: number) => (inputs.speechBusy || at < quietSince ? inputs.replies() : []),
    // Hands out the same object each time, so setting `phone.playing` in a test shows in the next
    // status.
    speechStatus: async () => phone,
    settleSpeech: (ms: number) => waitOn(systemClock, ms),
    voiceCheck: vi.fn<HandsFreeDeps['voiceCheck']>(async () => ({ sure: true, gist: '', spoken: false })),
    tidyText: vi.fn<HandsFreeDeps['tidyText']>(async () => ({ messy: true, tidy: 'Tidied.', spoken: false, why: '' })),
    noteTidySent: vi.fn(),
    runSongCommand: vi.fn((_: string) => false),
    log: vi.fn<HandsFreeDeps['log']>(),
    onPress: presses.on,
    isHidden: vi.fn(() => false),
    say: vi.fn(async (_text: string) => {}),
    prepareUnsent() {},
    lastHeard: vi.fn<HandsFreeDeps['lastHeard']>(() => undefined),
    language: vi.fn<HandsFreeDeps['language']>(() => 'en'),
    wasReading: vi.fn((_at: number) => false),
    stopReading: vi.fn(async () => {}),
  };
  let inputs: HandsFreeInputs = {
    dictation: {
      // Remembers where late words are to go, for `lateDictation`. A call without an argument
      // keeps the earlier destination.
      close(keep = dictated) {
        dictated = keep;
      },
      preview: (words) => text.preview(words),
      put: (words) => text.place(words),
      takeBack: () => text.takeBack(),
      newMessage: () => text.begin(false),
      edited: () => text.isEdited,
      sendNow() {
        sent.push(text.take());
        if (!draft.waitsForFiles()) loop.sent();
      },
    },
    draft,
    session: 'tides',
    server: '',
    replies: () => ['The deploy is finished now, and the site is up.'],
    isRunning: false,
    working: false,
    speechBusy: false,
    speechHere: false,
    speechThinking: false,
    speechOff: false,
    checkWords: false,
    ...given,
  };
  const loop = new HandsFreeLoop(deps, inputs);
  return {
    loop,
    mic,
    box,
    draft,
    phone,
    sent,
    deps,
    press: presses.emit,
    /** The server writes down what was dictated before the loop began. */
    lateDictation: (words: string) => dictated(words),
    state: loop.state.get,
    phase: () => loop.state.get().phase,
    outcomes: () => deps.log.mock.calls.map(([line]) => line.outcome),
    async start() {
      loop.start();
      await wait();
    },
    // Compares with the old inputs before replacing them, as only the change from busy to quiet
    // marks the end of a reading. Leaving `speechBusy` out, or repeating false, keeps the earlier
    // moment.
    async change(fields: Partial<HandsFreeInputs>, thenMs = 0) {
      if (inputs.speechBusy && fields.speechBusy === false) quietSince = Date.now();
      inputs = { ...inputs, ...fields };
      loop.setInputs(inputs);
      await wait(thenMs);
    },
  };
}

/** A single-choice question, and its form. */
export function openQuestion(key = 'colour') {
  // Shared by the form's functions: a pick, or own words marked final, turns `nextPart` from 0 to
  // -1. Own words that are not final are accepted but leave the question open.
  let isAnswered = false;
  const form = {
    nextPart: () => (isAnswered ? -1 : 0),
    pick: vi.fn(() => {
      isAnswered = true;
      return true;
    }),
    own: vi.fn((_part: number, _words: string, final: boolean) => {
      isAnswered ||= final;
      return true;
    }),
    listen: () => false,
  };
  registerQuestionForm(key, form);
  const options = ['Red', 'Blue (Recommended)'].map((label, index) => ({ n: index + 1, label }));
  return { form, question: { kind: 'question', key, questions: [{ question: 'Which colour?', options }] } };
}
