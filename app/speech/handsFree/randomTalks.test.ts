/*
 * Drives one hands-free loop per talk through a random sequence of steps by the user, the agent
 * and the page. Each word gets counted by the test speaker as it is made, and the talk keeps track
 * of where words can end up. When the sequence is over the loop is closed, late work is given time
 * to finish, and the count is compared with the contents of those places. A fault is returned as a
 * text, or undefined when there is none.
 */
import { afterEach, beforeEach, test, vi } from 'vitest';
import { playRandomSteps } from '~/lib/testing/randomSteps';
import { misplacedWord, TestSpeaker, wait } from '~/speech/dictation/testDictation';
import { openQuestion, testLoop } from './testLoop';

/**
 * Plays random hands-free talks. Whatever the user and the agent do, each word that was said or typed is in one place at the end:
 * in the box or beside it, sent, or given as an answer.
 */

const steps = [
  'start or stop it',
  'tap the mic',
  'say a word',
  'say a word',
  'say a word',
  'say a word',
  'say “send it”',
  'say “send it”',
  'begin a word',
  'cough',
  'type',
  'touch the page',
  'touch the box',
  'hide or show the page',
  'wait a second',
  'wait a second',
  'wait',
  'wait',
  'a dictated word comes late',
  'the message fails',
  'the agent works',
  'a reply is read',
  'the reply is over',
  'the agent asks',
  'the agent asks',
  'the agent wants a permission',
  'the agent goes on',
] as const;
/**
 * The union drops repeated names but the list keeps them, so 'say a word' holds four of the 27
 * places to draw from.
 */
type Step = (typeof steps)[number];

/** A hands-free talk with an agent. */
class Talk {
  private readonly user = new TestSpeaker();
  private isHidden = false;
  /**
   * Messages taken out of the sent list by a failure. They are kept, since their words still have
   * to be accounted for.
   */
  private readonly failed: string[] = [];
  private readonly answers: string[] = [];
  private readonly rig = testLoop();

  constructor() {
    // The mock reads the field at each call, so a later flip takes effect without setting it up
    // again. It is in place before the loop starts.
    this.rig.deps.isHidden.mockImplementation(() => this.isHidden);
    this.rig.loop.start();
  }

  async play(step: Step): Promise<unknown> {
    const { loop, mic, box, sent, change, press } = this.rig;
    const { user } = this;
    // Read before the step acts. With the microphone closed, the speaking steps make no new word,
    // so none is expected at the end.
    const isHeard = mic.isOpen();
    const hearing = mic.chimes.length;
    switch (step) {
      case 'start or stop it':
        loop.toggle();
        return wait();
      case 'tap the mic':
        await press();
        // The state is read after the press, which may itself have changed it.
        if (loop.state.get().on) loop.tap();
        return wait();
      case 'say a word':
        return isHeard && mic.say(user.end(hearing, user.newWord()));
      case 'say “send it”':
        return isHeard && mic.say(user.end(hearing, 'Send it.'));
      case 'begin a word':
        return isHeard && mic.partial(user.begin(hearing));
      case 'cough':
        await mic.speech();
        return mic.nothing();
      case 'type':
        return box.set(`${box.get()} ${user.newWord()}`);
      case 'touch the page':
        return press();
      case 'touch the box':
        await press();
        return loop.hold();
      case 'hide or show the page':
        this.isHidden = !this.isHidden;
        return;
      case 'wait a second':
        return wait(1_000);
      case 'wait':
        return wait(6_000);
      case 'a dictated word comes late':
        return this.rig.lateDictation(user.newWord());
      case 'the message fails':
        if (!sent.length) return;
        // Moved, not copied: a message in both lists would count its words twice.
        this.failed.push(...sent.splice(-1));
        return loop.sendFailed();
      case 'the agent works':
        return change({ isRunning: true, working: true }, 500);
      case 'a reply is read':
        return change({ isRunning: false, working: false, speechBusy: true, speechHere: true }, 500);
      case 'the reply is over':
        return change({ isRunning: false, working: false, speechBusy: false, speechHere: false }, 3_000);
      case 'the agent asks': {
        const { question, form } = openQuestion(`q${user.count}`);
        form.own.mockImplementation((_part, words, isFinal) => {
          // Only final words are an answer; recording interim ones too would make them look
          // doubled.
          if (isFinal) this.answers.push(words);
          return true;
        });
        return change({ asks: question });
      }
      case 'the agent wants a permission':
        return change({ asks: { kind: 'permission', key: 'k', questions: [] } });
      case 'the agent goes on':
        return change({ asks: null });
    }
  }

  /** What is wrong once the talk is over. */
  async fault(): Promise<string | undefined> {
    const { loop, box, sent } = this.rig;
    // Closing comes first, and the 10 seconds after it let words that are still under way reach
    // their place before the count.
    loop.close();
    await wait(10_000);
    return misplacedWord(this.user.count, {
      'the box': [box.get()],
      'what was sent': sent,
      'what has failed': this.failed,
      'the answers': this.answers,
    });
  }
}

const runs = Number(process.env.MIVORA_RUNS ?? 500);
/**
 * Grows with the number of runs: 500 runs give 20,000 + 5,000 = 25,000 ms.
 */
const timeout = 20_000 + 10 * runs;

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

test('no word of a hands-free talk is lost or doubled', { timeout }, async () => {
  const play = async (sequence: readonly Step[]) => {
    // A new talk for each sequence, so that it can be replayed without anything left over from
    // another.
    const talk = new Talk();
    await wait();
    for (const step of sequence) await talk.play(step);
    return talk.fault();
  };
  await playRandomSteps({ steps, runs, length: 15, play });
});
