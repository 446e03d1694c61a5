import { vi } from 'vitest';
import { createComposerText, textWithLive, typeInto } from '~/composer/composerText';
import type { QuietListenOptions, QuietListenResult } from '~/core/native/speech/listen';
import { sleep, systemClock } from '~/lib/time';
import { DictationController } from './DictationController';
import type { DictationDeps, DictationOptions } from './deps';
import type { DictationMode } from './dictationMode';
import { Recording } from './mic/Recording';
import { testMicrophone } from './mic/testMicrophone';

export const wait = (ms = 0) => vi.advanceTimersByTimeAsync(ms);

/** A user who says new words, "w1", "w2" and so on. A phrase may be begun in one step of a test and end in a later one. */
export class TestSpeaker {
  /** How many words there were so far. */
  count = 0;
  private begun = { hearing: 0, words: '' };

  newWord(): string {
    this.count += 1;
    return `w${this.count}`;
  }

  /** Says a new word, and will go on. Returns what the hearing with this number has of the phrase. */
  begin(hearing: number): string {
    const words = this.end(hearing, this.newWord());
    this.begun = { hearing, words };
    return words;
  }

  /** Ends the phrase with some more words. Returns what the hearing has of it: another one knows nothing of its beginning. */
  end(hearing: number, more = ''): string {
    const { begun } = this;
    this.begun = { hearing: 0, words: '' };
    return begun.hearing === hearing ? `${begun.words} ${more}`.trim() : more;
  }
}

/**
 * Finds what became of the words "w1" to "w9" and so on. Returns which one is not in exactly one place, if any. A copy counts only
 * while the word is nowhere else.
 */
export function misplacedWord(count: number, places: Record<string, string[]>, copies: string[] = []) {
  const times = (texts: string[], word: string) =>
    texts
      .join(' ')
      .split(/\W+/)
      .filter((one) => one === word);
  for (let at = 1; at <= count; at += 1) {
    const found = Object.entries(places).flatMap(([place, texts]) => times(texts, `w${at}`).map(() => place));
    if (found.length > 1) return `w${at} is in ${found.join(' and ')}`;
    if (!found.length && !times(copies, `w${at}`).length) return `w${at} is in no place`;
  }
  return undefined;
}

/** An event that the test fires. */
export function channel<T = void>() {
  const listeners = new Set<(value: T) => void>();
  return {
    on(listener: (value: T) => void) {
      listeners.add(listener);
      return () => void listeners.delete(listener);
    },
    emit(value: T) {
      for (const listener of [...listeners]) listener(value);
    },
  };
}

interface Setup extends Partial<DictationOptions> {
  mode?: DictationMode;
  text?: string;
  /** What the server writes down of each recorded stretch, half a second after it. Then it fails. */
  transcripts?: string[];
  answersAfterMs?: number;
  deps?: Partial<DictationDeps>;
}

/** A dictation whose user, recogniser and server are played by the test. Needs fake timers. */
export function testDictation(setup: Setup = {}) {
  const { mode = 'phone', text = '', transcripts = [], answersAfterMs = 500, deps: own, ...options } = setup;
  const box = createComposerText();
  box.set(text);
  const mic = testMicrophone();
  const [ready, speech, presses] = [channel(), channel(), channel<boolean>()];
  const [partials, segments] = [channel<string>(), channel<string>()];
  const sent: string[] = [];
  const aside: string[] = [];
  let loseMic = () => {};
  const listens: QuietListenOptions[] = [];
  let answer: ((result: QuietListenResult) => void) | undefined;

  const finish = (result: Partial<QuietListenResult>) => {
    const resolve = answer;
    answer = undefined;
    resolve?.({ text: '', ...result });
  };
  const transcribe = async () => {
    await sleep(answersAfterMs);
    return transcripts.shift() ?? Promise.reject(new Error('down'));
  };
  const deps: DictationDeps = {
    clock: systemClock,
    claimMic(close) {
      loseMic = close;
      return () => true;
    },
    readAloudSince: () => [],
    linesSince: () => [],
    listener: {
      mode: () => mode,
      canRecord: () => true,
      record: (given) => new Recording(given, { clock: systemClock, openMicrophone: mic.open, transcribe }),
      listen: (given = {}) =>
        new Promise((resolve) => {
          listens.push(given);
          answer = resolve;
        }),
      listenWithPrompt: async () => 'from the dialog',
      stop: () => {},
      cancel: () => finish({ error: 'cancelled' }),
      cue: () => {},
      onReady: ready.on,
      onSpeech: speech.on,
      onPartial: partials.on,
      onSegment: segments.on,
    },
    caret: { selection: () => null },
    onPress: presses.on,
    onPageEnd: () => () => {},
    isHidden: () => false,
    voiceCheck: async () => ({ sure: true, gist: '', spoken: false }),
    tidyText: async ({ intent = 'plain', say }) => ({ messy: true, tidy: `Tidy, ${intent}.`, spoken: !!say, why: '' }),
    noteTidySent: vi.fn(),
    runSongCommand: () => false,
    speechStatus: async () => null,
    settleSpeech: sleep,
    isScreenDark: async () => false,
    screenOffIfCovered: vi.fn(),
    log: vi.fn(),
    noteHearing: vi.fn(),
    noteVoiceSent: vi.fn(),
    announce: vi.fn(),
    say: vi.fn(async () => {}),
    lastHeard: () => undefined,
    layAsideUnsent: vi.fn(),
    prepareUnsent: vi.fn(),
    ...own,
  };
  const send = () => {
    sent.push(box.get());
    box.set('');
  };
  const layAside = () => {
    aside.push(box.get());
    box.set('');
  };
  let latest: DictationOptions = { send, layAside, prompt: 'Speak', session: 's1', server: '', ...options };
  const controller = new DictationController(box, latest, deps);

  return {
    controller,
    leave: controller.attach(),
    state: controller.state.get,
    /** The conversation tells it something new. */
    change(fields: Partial<DictationOptions>) {
      latest = { ...latest, ...fields };
      controller.setOptions(latest);
    },
    box,
    /** What the box shows. */
    shown: () => textWithLive(box),
    type: (typed: string) => typeInto(box, typed),
    sent,
    /** What waits beside the box. */
    aside,
    /** Another microphone is about to open. */
    loseMic: () => loseMic(),
    deps,
    mic,
    listens,
    isRecognising: () => answer !== undefined,
    ready: ready.emit,
    speech: speech.emit,
    partial: partials.emit,
    segment: segments.emit,
    press: (onMicKey = false) => presses.emit(onMicKey),
    /** The recogniser ends with these words, or this result. */
    async hear(result: string | Partial<QuietListenResult>) {
      finish(typeof result === 'string' ? { text: result } : result);
      await wait();
    },
  };
}
