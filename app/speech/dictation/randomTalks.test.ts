/*
 * Drives a dictation page through sequences of user, agent and server actions under fake time,
 * then checks where each word has ended up. `Talk` stands for the user and the thread's server:
 * the callbacks that it hands to `testDictation` move text between its lists, and `act` turns a
 * step's name into calls on the page or changes around it. After each step `play` lets pending
 * work settle. When a sequence is over, `fault` brings the dictation to rest and passes the lists
 * to `misplacedWord`, whose answer is the talk's result.
 */
import { afterEach, beforeEach, test, vi } from 'vitest';
import { playRandomSteps } from '~/lib/testing/randomSteps';
import { openQuestion } from '~/speech/handsFree/testLoop';
import type { Utterance } from '~/speech/store/lastHeard';
import { misplacedWord, TestSpeaker, testDictation, wait } from './testDictation';

/**
 * Plays random talks of somebody who dictates in a thread, with or without looking. Whatever they do, each word that they have
 * said or typed is in one place at the end: in the box, beside it, sent, given as an answer, or kept for the thread.
 */

const steps = [
  'tap the mic',
  'tap the mic',
  'press the headset key',
  'press the headset key',
  'press the headset key',
  'press the headset key',
  'say a word',
  'say a word',
  'say a word',
  'say a word',
  'say a word',
  'say a word',
  'say “send it”',
  'say “send it”',
  'say “send it”',
  'begin a word',
  'cough',
  'type',
  'touch the page',
  'touch the box',
  'close the mic',
  'hide or show the page',
  'wait a second',
  'wait a second',
  'wait',
  'the message fails',
  'the answer fails',
  'a reply is read',
  'the agent asks',
  'the agent asks',
  'the agent wants a permission',
  'the agent goes on',
  'another mic opens',
  'leave and come back',
] as const;
type Step = (typeof steps)[number];

/** What random talks seldom reach. */
const fixed: Step[][] = [
  [
    'the agent asks',
    'press the headset key',
    'say a word',
    'wait',
    'the answer fails',
    'press the headset key',
    'say “send it”',
    'touch the page',
  ],
];

/**
 * Gives each talk a session of its own, so that nothing kept under one session turns up in the
 * next talk.
 */
let talks = 0;

/** A thread with its user, who can say and type anything, and its server. */
class Talk {
  private readonly session = `s${++talks}`;
  private readonly user = new TestSpeaker();
  private boxes = 0;
  private isHidden = false;
  private heard?: Utterance;
  private readonly sent: string[] = [];
  /** A message that has failed. */
  private readonly failed: string[] = [];
  private readonly aside: string[] = [];
  private readonly kept: string[] = [];
  private readonly answers: string[] = [];
  /** Their question shows them until they are given again. */
  private readonly failedAnswers: string[] = [];
  private readonly transcripts: string[] = [];
  private phrases: string[] = [];
  private page: ReturnType<typeof testDictation>;

  constructor(private readonly mode: 'phone' | 'transcribe') {
    this.page = this.open('');
  }

  private open(text: string) {
    // The page sees the phrases as they were when it opened. What it notes later replaces
    // `this.phrases` and reaches only the page that is opened next.
    const phrases = this.phrases;
    // The callbacks look up `this.page` when they run, and it is assigned only after
    // `testDictation` has returned. During the first opening they would find no page, and during a
    // later one the former page.
    return testDictation({
      mode: this.mode,
      session: this.session,
      text,
      transcripts: this.transcripts,
      answersAfterMs: 1_500,
      // Changes when the text is laid aside or a failed message is taken up, but not when the box
      // is emptied by sending.
      boxId: () => `${this.boxes}`,
      keepWords: (words) => void this.kept.push(words),
      noteUnsent: (all) => {
        this.phrases = all;
      },
      unsent: () => phrases,
      send: () => this.sent.push(...this.empty()),
      layAside: () => {
        this.aside.push(...this.empty());
        this.boxes += 1;
      },
      takeUpUnsent: () => {
        // A failed message comes back only into a blank box, since setting the box would overwrite
        // words that stand there. The newest goes first, and leaves `failed` so that it isn't
        // counted twice.
        if (this.page.box.get().trim() || !this.failed.length) return;
        this.boxes += 1;
        this.page.box.set(this.failed.splice(-1).join());
      },
      deps: {
        isHidden: () => this.isHidden,
        lastHeard: () => this.heard,
        say: async (line) => {
          this.heard = { session: this.session, line, began: Date.now() };
        },
      },
    });
  }

  private empty() {
    const { box } = this.page;
    const text = box.get();
    box.set('');
    return [text];
  }

  /** The user says something, if anybody listens. */
  private async say(words: string) {
    const { mic, hear, isRecognising, listens, partial, segment } = this.page;
    if (mic.isOpen) {
      // Queued before the sound is made, so that the text is ready when the recording is written
      // down.
      this.transcripts.push(words);
      await mic.speak(500);
      await wait(1_000);
    } else if (isRecognising()) {
      const said = this.user.end(listens.length, words);
      partial(said);
      // A segmented listen goes on after these words, while `hear` brings the result that ends
      // one.
      if (listens.at(-1)?.segmented) segment(said);
      else await hear(said);
    }
  }

  private begin() {
    const { isRecognising, partial, listens } = this.page;
    if (isRecognising()) partial(this.user.begin(listens.length));
  }

  /** The recogniser stops when it is asked to, or after some quiet, and brings what it has heard. */
  private async endRecogniser() {
    await this.page.hear(this.user.end(this.page.listens.length));
  }

  private async act(step: Step): Promise<unknown> {
    const { page } = this;
    const { controller } = page;
    switch (step) {
      case 'tap the mic':
        page.press(true);
        return page.state().listening ? controller.stop() : controller.listen();
      case 'press the headset key':
        return controller.listenOnLaunch(true, Date.now());
      case 'say a word':
        // A word is made up only if something can hear it. The final check goes by the user's
        // count of words, so one spoken to nobody would pass for lost.
        return page.mic.isOpen || page.isRecognising() ? this.say(this.user.newWord()) : undefined;
      case 'say “send it”':
        return this.say('Send it.');
      case 'begin a word':
        return this.begin();
      case 'cough':
        return page.speech();
      case 'type':
        return page.type(`${page.shown()} ${this.user.newWord()}`);
      case 'touch the page':
        return page.press();
      case 'touch the box':
        page.press();
        return controller.hold();
      case 'close the mic':
        return controller.stop();
      case 'hide or show the page':
        this.isHidden = !this.isHidden;
        return;
      case 'wait a second':
        return wait(1_000);
      case 'wait':
        return wait(5_000);
      case 'the message fails':
        // Without a sent message nothing can fail, and the step does nothing.
        if (!this.sent.length) return;
        this.failed.push(...this.sent.splice(-1));
        return controller.sendFailed('thread.notSent');
      case 'the answer fails':
        if (!this.answers.length) return;
        this.failedAnswers.push(...this.answers.splice(-1));
        return controller.sendFailed('thread.notSent', true);
      case 'a reply is read':
        this.heard = { session: this.session, began: Date.now() };
        return;
      case 'the agent asks': {
        // The key follows the number of answers that stand. After one answer to `q0` the next
        // question is `q1`, but if that answer fails, the count drops to 0 and `q0` is asked
        // again.
        const { question, form } = openQuestion(`q${this.answers.length}`);
        form.own.mockImplementation((_part, words) => {
          this.answers.push(words);
          return true;
        });
        return page.change({ asks: { ...question, asked_at: Date.now() / 1_000 } });
      }
      case 'the agent wants a permission':
        return page.change({ asks: { kind: 'permission', key: 'k', questions: [] } });
      case 'the agent goes on':
        return page.change({ asks: null });
      case 'another mic opens':
        return page.loseMic();
      case 'leave and come back': {
        page.leave();
        this.user.end(0);
        // Leaving may still put words somewhere, so the old box is read only after this wait.
        await wait();
        this.page = this.open(page.box.get());
      }
    }
  }

  async play(step: Step) {
    await this.act(step);
    await wait();
    // The step may have ended the listening while the recogniser still runs. Its last words are
    // delivered before the next step begins.
    if (this.page.isRecognising() && !this.page.state().listening) await this.endRecogniser();
  }

  /** What is wrong once nothing more comes. */
  async fault(): Promise<string | undefined> {
    this.page.controller.stop();
    if (this.page.isRecognising()) await this.endRecogniser();
    await wait(60_000);
    const { box, controller } = this.page;
    controller.close();
    await wait();
    const texts = {
      'the box': [box.get()],
      'beside it': this.aside,
      'what was kept': this.kept,
      'what was sent': this.sent,
      'what has failed': this.failed,
      'the answers': this.answers,
    };
    return misplacedWord(this.user.count, texts, this.failedAnswers);
  }
}

const runs = Number(process.env.MIVORA_RUNS ?? 500);
/**
 * Grows with the runs: the usual 500 give 20,000 + 5,000 = 25,000 ms.
 */
const timeout = 20_000 + 10 * runs;

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

test.each(['phone', 'transcribe'] as const)(
  'no word of a dictation is lost or doubled: %s',
  { timeout },
  async (mode) => {
    // Each sequence gets a fresh `Talk`, so its outcome doesn't hang on words left over from an
    // earlier one.
    const play = async (sequence: readonly Step[]) => {
      const talk = new Talk(mode);
      for (const step of sequence) await talk.play(step);
      return talk.fault();
    };
    await playRandomSteps({ steps, fixed, runs, length: 15, play });
  },
);
