/*
 * Drives the hands-free loop through whole conversations on a fake clock. The tests speak into a
 * pretend microphone, change the inputs that a page would hand in, and move the time on; then they
 * compare the text box, the sent messages, the loop's state and its caption. Steps must be awaited
 * in the order in which a user would live through them, because what a phrase does depends on the
 * phase in which it is heard: the same words can be a message, an answer or an order.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { textWithLive } from '~/composer/composerText';
import { translate } from '~/i18n/runtime';
import { sleep } from '~/lib/time';
import { wait } from '~/speech/dictation/testDictation';
import { takeVetted } from '~/speech/tidy/tidyOffer';
import type { HandsFreeInputs } from './LoopContext';
import { openQuestion, testLoop } from './testLoop';
import { handsFreeText } from './useHandsFree';

// The fake clock replaces Date as well as the timers, so minutes of silence cost no real time and
// `Date.now()` can measure how long the loop has waited.
beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

async function started(inputs?: Partial<HandsFreeInputs>) {
  const rig = testLoop(inputs);
  await rig.start();
  // The caption is a function, not a value, so that each call renders the state of that moment.
  // `Object.assign` puts the `rich` stub on the shared `translate` function itself.
  return { ...rig, line: () => handsFreeText(rig.state(), Object.assign(translate, { rich: () => null })) };
}

type Rig = Awaited<ReturnType<typeof started>>;

/** A loop whose message has just gone. */
async function waiting(inputs?: Partial<HandsFreeInputs>) {
  // The 3 s let the countdown run out, so a test that starts from here already has "run the tests"
  // as the first entry of `sent`, and every wait it measures counts from that sending.
  const rig = await started(inputs);
  await rig.mic.say('run the tests');
  await wait(3_000);
  return rig;
}

it('goes a whole round without a touch', async () => {
  const onChange = vi.fn();
  const { mic, box, sent, state, phase, change, line } = await started({ onChange });
  await mic.partial('run the');
  expect(textWithLive(box)).toBe('run the');
  await mic.say('run the tests');
  await wait(2_000);
  // The count starts at 3 s: after 2 s it shows 1 and nothing has left yet. The last second sends
  // the message and closes the microphone.
  expect([state().sendIn, sent]).toEqual([1, []]);
  await wait(1_000);
  expect([sent, phase(), mic.isOpen()]).toEqual([['run the tests'], 'waiting', false]);

  const { question, form } = openQuestion();
  // The agent works for 30 s, then its question is read aloud for 5 s. The microphone has to stay
  // closed all that time and opens only within the 3 s after the speech has ended.
  await change({ isRunning: true }, 30_000);
  await change({ isRunning: false, speechBusy: true, asks: question }, 5_000);
  expect([phase(), mic.isOpen()]).toEqual(['speaking', false]);
  await change({ speechBusy: false }, 3_000);
  expect(line()).toMatch(/^Say an option’s number/);
  await mic.say('the second one');
  expect(line()).toBe('Picking 2: Blue… tap to edit');
  await wait(3_000);
  expect(form.pick).toHaveBeenCalledExactlyOnceWith(0, [2]);
  // The answer went through the form, so `sent` still holds just the first message, and the words
  // that picked the option are gone from the box.
  expect([sent.length, box.get()]).toEqual([1, '']);

  await change({ asks: null, speechBusy: true }, 1_000);
  await change({ speechBusy: false }, 3_000);
  await mic.say('Stop.');
  // `onChange` fires once when the loop goes on and once when it ends, not for the phases in
  // between.
  expect([line(), mic.isOpen(), onChange.mock.calls]).toEqual([
    'Hands-free ended: you said stop',
    false,
    [[true], [false]],
  ]);
  // The farewell is shown for a while only. After it no timer may be left, or an ended loop would
  // go on working behind the page.
  await wait(6_000);
  expect([line(), vi.getTimerCount()]).toEqual(['', 0]);
});

describe('listening', () => {
  it('drops an echo of the reply, but only when speech played shortly before', async () => {
    const { mic, state, box, change, outcomes } = await started();
    await mic.speech();
    await change({ speechBusy: true }, 500);
    // The same sentence is said twice in this test, so the words can't be what decides. While
    // speech is playing it counts as an echo; after 4.5 s of silence it is taken, and the log
    // shows echo, empty, taken.
    await mic.partial('the deploy');
    await mic.say('the deploy is finished now');
    expect([state().notice, box.get(), mic.isOpen()]).toEqual(['echo', '', true]);
    await change({ speechBusy: false });
    await mic.silence(4_500);
    await mic.say('the deploy is finished now');
    expect([state().phase, outcomes()]).toEqual(['countdown', ['echo', 'empty', 'taken']]);
  });

  it('takes the name of a quick reply that the reply has just mentioned', async () => {
    const chips = { offered: () => ['One file per harbour'], send() {} };
    // The reply contains the very words of the chip. A check for echoes that looked at nothing
    // else would drop them, so the choice has to win over it.
    const replies = () => ['Shall I write one file per harbour?'];
    const { mic, state, change } = await started({ chips, replies });
    await mic.speech();
    await change({ speechBusy: true }, 500);
    await mic.say('One file per harbour.');
    expect(state().picking).toBe('1: One file per harbour');
  });

  it.each([
    ['', 'error_7'],
    ['Stop the', 'error_2'],
  ])('keeps half a sentence when the listener fails with “%s” and %s, until the user goes on', async (text, error) => {
    const { mic, box, sent, state, deps } = await started();
    // "Stop the" begins like the order to stop. As the hearing broke off, the fragment must
    // neither end the loop nor be sent; it waits in the box, with or without a final text from the
    // listener.
    await mic.partial('Stop the');
    await mic.say(text, error);
    await wait(5_000);
    expect([box.get(), sent, state().notice]).toEqual(['Stop the', [], 'cut']);
    expect(deps.log).toHaveBeenCalledWith(expect.objectContaining({ outcome: 'rescued', error }));
    // The next words are joined to the rescued half, and only the whole sentence gets a countdown.
    await mic.say('server');
    await wait(3_000);
    expect(sent).toEqual(['Stop the server']);
  });

  it('sends a message at once that ends in “send it”', async () => {
    const { mic, sent } = await started();
    // The order and the comma before it are cut off, and no time is moved on here, so the message
    // must leave without a countdown.
    await mic.say('Buy milk, send it.');
    expect(sent).toEqual(['Buy milk']);
  });

  it('tries twice more after a passing error, and ends on the third', async () => {
    const { mic, state, line } = await started();
    // Each round gives the loop 300 ms to open the microphone again. The first opening has a chime
    // and the two retries are silent, which makes [true, false, false]; the third error opens
    // nothing more.
    for (let tries = 0; tries < 3; tries++) {
      await mic.say('', 'error_8');
      await wait(300);
    }
    expect([state().error, mic.chimes, mic.isOpen()]).toEqual(['error_8', [true, false, false], false]);
    expect(line()).toBe('Hands-free couldn’t use the microphone.');
  });

  it('goes on listening when the phone’s recogniser has heard nobody', async () => {
    const { mic, state } = await started();
    // Three errors in a row would end the loop if they counted as failures, as in the test above.
    // These mean silence, so they must not add up.
    for (const error of ['no-speech', 'error_6', 'error_7']) {
      await mic.say('', error);
      await wait(300);
    }
    expect([state().on, mic.isOpen()]).toEqual([true, true]);
  });

  it('asks for lost words once more, and ends when they are lost again', async () => {
    const { mic, state, line } = await started();
    // The caption is the same both times; only `on` tells the first loss, after which the loop
    // listens again, from the second, which ends it.
    for (const on of [true, false]) {
      await mic.say('', 'record_transcribe');
      expect([line(), state().on]).toEqual(['Couldn’t write down what you said. Please say it again.', on]);
    }
  });

  it('ends after three hearings that made out no words', async () => {
    const { mic, state } = await started();
    for (const notice of ['unclear', 'unclear', 'endedUnclear']) {
      // The voice is reported before the empty result. That makes it a hearing without words,
      // which is counted differently from plain silence: the first two give a hint and the third
      // ends the loop.
      await mic.speech();
      await mic.say('');
      expect(state().notice).toBe(notice);
    }
  });

  it('keeps a song command out of the box', async () => {
    const { mic, box, deps, phase } = await started();
    // The mock claims whatever is said as a song command. The partial words have been heard by
    // then, so the box must be empty again afterwards, and a new hearing opens with its own chime.
    deps.runSongCommand.mockReturnValue(true);
    await mic.partial('keep playing');
    await mic.say('keep playing');
    expect([box.get(), phase(), mic.chimes]).toEqual(['', 'listening', [true, true]]);
  });

  it.each<[string, Partial<HandsFreeInputs>]>([
    ['a new reply', { replies: () => ['Something new.'] }],
    ['a new question', { asks: openQuestion().question }],
    ['the agent working', { isRunning: true, working: true }],
    ['speech', { speechBusy: true }],
  ])('rests after 12 s of silence, and is woken by %s', async (_, news) => {
    const { mic, state, change } = await started();
    // Two silent hearings of 6 s make up the 12 s. The loop stays on while it rests, unlike after
    // a stop.
    await mic.silence(6_000);
    await mic.silence(6_000);
    expect(state()).toMatchObject({ on: true, phase: 'idle', notice: 'quiet' });
    // Ten minutes pass to prove that resting doesn't open the microphone by itself. The news then
    // has 250 ms, one look of the loop, to bring it back to waiting.
    await wait(600_000);
    expect([state().phase, mic.isOpen()]).toEqual(['idle', false]);
    await change(news, 250);
    expect(state().phase).toBe('waiting');
  });

  it('comes to rest when the listener gives up at once every time', async () => {
    const { deps, start, phase } = testLoop();
    // This listener resolves without any time passing, so hearing would follow hearing without end
    // if the loop didn't slow down and count them.
    deps.listener.listen = async () => ({ text: '' });
    await start();
    await wait(12_000);
    expect(phase()).toBe('idle');
  });

  it('stays on when the user sends a typed message meanwhile', async () => {
    const { loop, mic, state } = await started();
    // Tells the loop of a message that didn't come from it. It has to wait for the reply just as
    // after one of its own, and not treat the interrupted hearing as an error.
    loop.sent();
    await wait();
    expect([state().phase, state().error, mic.isOpen()]).toEqual(['waiting', '', false]);
  });

  it('listens when started again right after it was stopped, and closes the microphone with its page', async () => {
    const { loop, mic, box, state, outcomes } = await started();
    await mic.partial('never mind this');
    // Nothing is awaited between stop and start, so the old hearing is still finishing when the
    // new run begins. Its result is logged as stale: the words are kept in the box, but they must
    // not act on the new run.
    loop.stop();
    loop.start();
    await wait();
    expect([box.get(), state().micListening, outcomes()]).toEqual(['never mind this', true, ['stale']]);
    // Closing must switch the loop off, release the microphone and clear the timers; otherwise
    // they would outlive the page.
    loop.close();
    await wait();
    expect([state().on, mic.isOpen(), vi.getTimerCount()]).toEqual([false, false, 0]);
  });
});

describe('the countdown', () => {
  it('waits for a user who is still speaking, and counts again with the new words', async () => {
    const { mic, sent, state } = await started();
    await mic.say('run the tests');
    // The user has begun to speak but no words are known yet. `sendIn` falls to 0, which here
    // means that no count is running, and stays so for the whole 5 s.
    await mic.speech();
    expect(state().sendIn).toBe(0);
    await wait(5_000);
    await mic.say('and the linter');
    // The count begins again from the full 3 s and not from what was left of the old one: nothing
    // is sent at 2,999 ms, and one more millisecond sends both phrases.
    await wait(2_999);
    expect(sent).toEqual([]);
    await wait(1);
    expect(sent).toEqual(['run the tests and the linter']);
  });

  // Each expected pair is the text left in the box and the list of sent messages.
  it.each([
    ['stays unsent in silence', '', ['Tell Bob', []]],
    ['obeys the “cancel” that is said again', 'cancel', ['', []]],
    ['is continued by the words that are said again', 'about it', ['', ['Tell Bob about it']]],
  ])('holds a message when later words were lost: it %s', async (_, again, outcome) => {
    const { mic, box, sent, line } = await started();
    await mic.say('Tell Bob');
    await mic.speech();
    await mic.say('', 'record_transcribe');
    expect([line(), mic.chimes.at(-1)]).toEqual(['Couldn’t write down what you said. Please say it again.', true]);
    // Twice the length of a countdown passes here. The message must not go without the lost words,
    // since they might have been a "cancel".
    await wait(6_000);
    await mic.say(again);
    await wait(3_000);
    expect([box.get(), sent]).toEqual(outcome);
  });

  it('goes on when the music is stopped by voice', async () => {
    const { mic, deps, sent } = await started();
    await mic.say('Update the tables.');
    // Armed only after the message was said, and for one call, so that "Update the tables." isn't
    // taken for a song command itself.
    deps.runSongCommand.mockReturnValueOnce(true);
    await mic.say('stop the music');
    await wait(3_000);
    expect(sent).toEqual(['Update the tables.']);
  });

  it('sends once a noise that held it up has come to nothing', async () => {
    const { mic, sent } = await started();
    await mic.say('run the tests');
    await mic.speech();
    await mic.silence(4_000);
    // The first silent hearing ends the noise and a full count starts again. This 1 s and the 2 s
    // below make up its 3 s, so nothing may be sent in between.
    await mic.silence(1_000);
    expect(sent).toEqual([]);
    await wait(2_000);
    expect(sent).toEqual(['run the tests']);
  });

  it.each<[string, (rig: Rig) => unknown]>([
    ['a press', ({ press }) => press()],
    ['an edit', ({ box }) => box.set('run the tests!')],
    ['a tap on the caption', ({ loop }) => loop.hold()],
  ])('is stopped by %s, and keeps the words', async (_, act) => {
    const rig = await started();
    await rig.mic.say('run the tests');
    await wait(1_000);
    await act(rig);
    await wait(1_000);
    expect(rig.mic.isOpen()).toBe(false);
    await wait(60_000);
    // A stopped count keeps the phase "countdown" with `sendIn` at 0. Even a minute later nothing
    // is sent and the microphone stays closed, because the user has taken over by hand.
    expect(rig.state()).toMatchObject({ on: true, phase: 'countdown', sendIn: 0 });
    expect([rig.box.get(), rig.sent, rig.mic.isOpen()]).toEqual([expect.stringMatching(/^run the tests/), [], false]);
  });

  it('shows a closed microphone while its message is on its way, and once the loop has ended', async () => {
    const { loop, mic, state } = await started({ chips: { offered: () => ['Not now'], send() {} } });
    await mic.say('reply one');
    expect(state().micListening).toBe(true);
    // The chip's `send` does nothing here, so the loop is never told that the message has gone. It
    // stays between the end of the count and the waiting, where the microphone has to be shown as
    // closed.
    await wait(3_000);
    expect([state().phase, state().micListening]).toEqual(['countdown', false]);
    loop.stop();
    loop.start();
    await wait();
    // The last stop is checked without any wait: both the microphone and what is shown of it must
    // change in the same step.
    loop.stop();
    expect([mic.isOpen(), state().micListening]).toEqual([false, false]);
  });

  it('keeps its line in place until the press that stopped it has had its click', async () => {
    const { mic, press, change, box, line } = await started({ asks: openQuestion().question });
    await mic.say('the second one');
    await press();
    // The caption may not change for 500 ms after the press, because a line that moved or vanished
    // under the finger would take the click with it. By 600 ms it has changed.
    await wait(500);
    expect(line()).toBe('Picking 2: Blue… tap to edit');
    await wait(100);
    expect(line()).toBe('Hands-free · on, I’ll listen after the next reply');
    await change({ asks: null });
    expect(box.get()).toBe('');
  });

  it('takes back a choice when another quick reply is tapped', async () => {
    const { loop, mic, press, box } = await started({
      chips: { offered: () => ['Sounds good', 'Not now'], send() {} },
    });
    await mic.say('the second one');
    await press();
    // Another chip has been sent by hand. "the second one" was meant as a choice and is no message
    // text, so it must not stay behind as a draft.
    loop.sent();
    expect(box.get()).toBe('');
  });

  it('is held once by a tap on the caption while the words were heard', async () => {
    const { loop, mic, box, state, sent } = await started({ speechOff: true });
    // The tap comes before the words are known. It is remembered for the phrase being heard, which
    // therefore arrives with no count running.
    loop.hold();
    await mic.say('first');
    expect(state()).toMatchObject({ phase: 'countdown', sendIn: 0 });
    box.set('');
    loop.sent();
    // With speech off, the loop gives up on a turn that never ran after 6 s, so by 6.5 s the
    // microphone is open again. The second phrase counts down normally, which shows that the hold
    // was used up.
    await wait(6_500);
    await mic.say('second');
    await wait(3_000);
    expect(sent).toEqual(['second']);
  });

  // The columns are the order, what is left in the box and the notice. Stopping keeps the words
  // although it ends the loop, and "Don't send it" keeps them while the loop goes on.
  it.each([
    ['cancel', '', 'cancelled'],
    ['No, cancel.', '', 'cancelled'],
    ['Undo.', '', 'cancelled'],
    ['Start again.', '', 'cancelled'],
    ['Okay, stop.', 'run the tests', 'endedStop'],
    ['Don’t send it.', 'run the tests', ''],
  ])('obeys “%s”', async (command, left, notice) => {
    const { mic, box, sent, state } = await started();
    await mic.say('run the tests');
    await mic.partial(command);
    await mic.say(command);
    await wait(4_000);
    expect([box.get(), sent, state().notice]).toEqual([left, [], notice]);
  });

  // "Send it off." is plain text while a count is running and is added to the message. After "Not
  // really." has held the count, the same words are an order and send "run the tests" alone. A
  // doubtful phrase can therefore delay a message but not hurry it.
  it.each([
    [['Send it off.'], ['run the tests Send it off.']],
    [['Schick es ab.'], ['run the tests Schick es ab.']],
    [['Senden.'], ['run the tests']],
    [['No.'], []],
    [['Bitte nicht.', 'Run the linter.'], ['run the tests Bitte nicht. Run the linter.']],
    [['Not really.', 'Send it off.'], ['run the tests']],
    [['Wait.', 'Send it again.'], ['run the tests']],
    [['Hold on.', 'Okay.'], ['run the tests']],
    [['And the linter.', 'No.', 'Try again.', 'Run the linter.'], ['Run the linter.']],
  ])('%j can hold the count, but not cut it short: %j is sent', async (said, expected) => {
    const { mic, sent } = await started();
    for (const words of ['run the tests', ...said]) {
      await mic.say(words);
      // The pause of 500 ms is shorter than the 3 s count, so no message leaves between two
      // phrases. The 4 s at the end are longer than it.
      await wait(500);
    }
    await wait(4_000);
    expect(sent).toEqual(expected);
  });

  it('takes back only the last phrase on “undo”, and sends the rest at once on “send it”', async () => {
    const { mic, sent } = await started();
    // No time is moved on between the phrases. "Undo." removes just "And the linter.", and "Send
    // it." lets the rest go without a count.
    for (const words of ['Run the tests.', 'And the linter.', 'Undo.', 'Send it.']) await mic.say(words);
    expect(sent).toEqual(['Run the tests.']);
  });

  it.each([
    ['counts when its hearing ends empty before the microphone opened', undefined, ['run the tests']],
    ['shows no count after an error before the microphone opened', 'error_9', []],
  ])('%s', async (_, error, expected) => {
    const { mic, sent, state } = await started();
    // The microphone of the first hearing is open already, so this affects the hearings that
    // follow. The next one ends before it was ever open: empty, it leaves the count alone; with an
    // error, it holds the message.
    mic.opensAtOnce = false;
    await mic.say('run the tests');
    await mic.say('', error);
    await wait(3_000);
    expect([sent, state().sendIn]).toEqual([expected, 0]);
  });

  it.each([
    ['is sent as a tap on it would', ['Sounds good', 'Not now'], [['Not now']], 'waiting'],
    ['is dropped when it has gone meanwhile', ['Run it'], [], 'listening'],
  ])('a quick reply picked in the user’s language %s', async (_, later, taps, next) => {
    const send = vi.fn();
    const { loop, mic, deps, box, state, sent, change } = await started({
      chips: { offered: () => ['Sounds good', 'Not now'], send },
    });
    // Set after the rig exists, because the mock needs its loop. Like a real tap, sending the chip
    // then reports the message as gone, and the loop goes on to waiting.
    send.mockImplementation(loop.sent);
    deps.language.mockReturnValue('de');
    await mic.say('die zweite');
    expect(state().picking).toBe('2: Not now');
    // The offered replies are replaced during the count, so the choice must be looked up again at
    // its end. If it is no longer offered, nothing is sent and the loop listens again.
    await change({ chips: { offered: () => later, send } }, 3_000);
    expect([send.mock.calls, state().phase, sent, box.get()]).toEqual([taps, next, [], '']);
  });

  it('gives words that pick no option as the own answer, and takes them back on “cancel”', async () => {
    const { question, form } = openQuestion();
    const { mic, sent, phase } = await started({ asks: question });
    await mic.say('pink');
    await mic.say('cancel');
    await mic.say('a dark green');
    await wait(3_000);
    // The last argument is false while the words are only shown in the form and true when they are
    // handed in. "cancel" writes an empty answer over "pink", and the final words are first shown
    // and then confirmed when the count ends.
    expect(form.own.mock.calls).toEqual([
      [0, 'pink', false],
      [0, '', false],
      [0, 'a dark green', false],
      [0, 'a dark green', true],
    ]);
    expect([sent, phase()]).toEqual([[], 'waiting']);
  });

  it('sends the words as a message when the form refuses them', async () => {
    const { question, form } = openQuestion();
    form.pick.mockReturnValue(false);
    const { mic, sent } = await started({ asks: question });
    await mic.say('blue');
    await wait(3_000);
    // The message is the option's label "Blue", not the "blue" that was heard. An answer that the
    // form refuses still reaches the agent this way.
    expect(sent).toEqual(['Blue']);
  });

  it('drops the answer to a question that was answered elsewhere', async () => {
    const { question, form } = openQuestion();
    const { mic, box, sent, phase, change } = await started({ asks: question });
    await mic.say('blue');
    // The question disappears during the count. Sending the words now would answer something that
    // nobody asks any more, so they are dropped even though 10 s pass.
    await change({ asks: null, isRunning: true }, 10_000);
    expect([box.get(), sent, form.pick.mock.calls, phase()]).toEqual(['', [], [], 'waiting']);
  });
});

describe('a question', () => {
  it('that comes while a message counts down takes none of the words that are added to that', async () => {
    const { question, form } = openQuestion();
    const { mic, sent, change } = await started();
    await mic.say('Print the charts.');
    await change({ asks: question });
    await mic.speech();
    // Said to an open question, these words would pick option 2. As a message was already counting
    // down, they belong to that, and the form gets nothing.
    await mic.say('The second one.');
    await wait(3_000);
    expect([sent, form.pick.mock.calls]).toEqual([['Print the charts. The second one.'], []]);
  });

  it('is not answered by words that were begun before it', async () => {
    const { question, form } = openQuestion();
    const { mic, sent, change } = await started();
    // The hearing begins before the question exists. "blue" happens to fit an option, but the
    // whole hearing keeps the meaning it had at its start and is sent as a message.
    await mic.partial('blue');
    await change({ asks: question });
    await mic.partial('blue');
    await mic.say('blue');
    await wait(3_000);
    expect([sent, form.pick.mock.calls, form.own.mock.calls]).toEqual([['blue'], [], []]);
  });

  it('that is answered elsewhere while the user speaks leaves their words in the box, and says why', async () => {
    const { mic, box, line, change } = await started({ asks: openQuestion().question });
    await mic.partial('Under the');
    await change({ asks: null });
    expect([box.get(), line()]).toEqual(['Under the', 'This was already answered elsewhere.']);
  });

  it('that comes while nobody speaks is read before the microphone opens again', async () => {
    const { mic, phase, change } = await started();
    await change({ asks: openQuestion().question }, 1_000);
    // The microphone was open and closes for the question. The user must first hear what is asked,
    // and an open microphone would pick up the reading.
    expect([phase(), mic.isOpen()]).toEqual(['waiting', false]);
    await change({ speechBusy: true }, 4_000);
    await change({ speechBusy: false }, 3_000);
    expect(mic.isOpen()).toBe(true);
  });

  it('gets the own words that were confirmed by voice', async () => {
    const { question, form } = openQuestion();
    const { mic, deps, sent } = await started({ asks: question, checkWords: true });
    deps.voiceCheck.mockResolvedValue({ sure: false, gist: 'under the table', spoken: false });
    await mic.say('Put them under the table');
    await mic.say('yes');
    // The form gets the words as they were heard, not the gist that was read to the user: the yes
    // confirms the words and doesn't replace them.
    expect(form.own).toHaveBeenLastCalledWith(0, 'Put them under the table', true);
    expect(sent).toEqual([]);
  });

  it('is followed at once by the next one of its set', async () => {
    const { question, form } = openQuestion();
    // `nextPart` reports a question that is still open. The loop can then listen half a second
    // after the 3 s count, instead of waiting for a reply that won't come before the set is
    // complete.
    vi.spyOn(form, 'nextPart').mockReturnValue(0);
    const { mic } = await started({ asks: question });
    await mic.say('blue');
    await wait(3_500);
    expect(mic.isOpen()).toBe(true);
  });

  it('for a permission gets no yes, and the user is told to tap', async () => {
    const permission = { asks: { kind: 'permission', key: 'k', questions: [] } };
    const { mic, deps, sent, state, phase, line, change } = await started();
    // The spoken hint takes 3 s, and `readAloudSince` reports what was said. The loop needs both
    // to recognise its own voice when the microphone hears it.
    deps.say.mockImplementation(() => sleep(3_000));
    deps.readAloudSince = () => deps.say.mock.calls.map(([text]) => text);
    await change(permission);
    await mic.speech();
    await mic.say('Yes, please.');
    expect([state().notice, phase()]).toEqual(['permission', 'listening']);
    // The microphone picks that up, and its words come when it is over.
    await mic.speech();
    await wait(4_000);
    // The microphone hears the app's own hint. It must count as an echo and become neither a
    // message nor an answer.
    await mic.say(line());
    expect(state().notice).toBe('permission');
    await change({ asks: null });
    await mic.say('look at the log first');
    // The agent would take that for a yes, too.
    await change(permission);
    await mic.partial('yes');
    await mic.say('yes');
    expect(line()).toMatch(/^That needs a tap/);
    // A message is pending when the permission comes back. The refused "yes" must also hold the
    // count, or the message would leave by itself and be taken as consent. Only "Send it." lets it
    // go.
    await wait(3_000);
    expect(sent).toEqual([]);
    await mic.say('Send it.');
    expect(sent).toEqual(['look at the log first']);
  });

  it.each(['Allow it.', 'Approve', 'Ja, mach das.'])('for a permission takes no “%s” as a message', async (words) => {
    const { mic, sent, line } = await started({ asks: { kind: 'permission', key: 'k', questions: [] } });
    await mic.say(words);
    await wait(5_000);
    // The words are kept and not sent, because the agent might read them as consent. An explicit
    // "Send it." shows that the user means a message, and then they go out unchanged.
    expect([sent, line()]).toEqual([[], expect.stringMatching(/^That needs a tap/)]);
    await mic.say('Send it.');
    expect(sent).toEqual([words]);
  });

  it('of another chat that was read last is not taken for one of this', async () => {
    const { mic, deps, change } = await started({ title: 'Tides' });
    // The user last heard another chat. Before the microphone opens, the title "Tides" is said, so
    // that an answer isn't given to the wrong conversation.
    deps.lastHeard.mockReturnValue({ session: 'ferry' });
    await change({ isRunning: true });
    await mic.say('run the tests');
    await wait(3_000);
    await change({ isRunning: false, speechBusy: true }, 5_000);
    await change({ speechBusy: false }, 5_000);
    expect([mic.isOpen(), deps.say.mock.calls]).toEqual([true, [['Tides', '', { session: 'tides' }]]]);
  });

  it('for a permission gets no yes that was said before it', async () => {
    const { mic, box, sent, change, line } = await started();
    await mic.say('Yes.');
    await change({ asks: { kind: 'permission', key: 'k', questions: [] } }, 5_000);
    // This "Yes." was counting down as a message when the permission came. It could now be taken
    // as consent, so it is removed from the box altogether and not only held back.
    expect([box.get(), sent, line()]).toEqual(['', [], expect.stringMatching(/^That needs a tap/)]);
  });
});

describe('words that were said and not sent', () => {
  it.each<[string, Partial<HandsFreeInputs>, (rig: Rig) => unknown]>([
    ['“stop”', {}, ({ mic }) => mic.say('stop')],
    ['an answer from elsewhere', { asks: openQuestion().question }, ({ change }) => change({ asks: null }, 20_000)],
  ])('stay in the box after %s, and no later message takes them along', async (_, inputs, act) => {
    const rig = await started(inputs);
    const { mic, box, sent, start } = rig;
    await mic.say('Tell Bob that he is fired.');
    await act(rig);
    expect(box.get()).toBe('Tell Bob that he is fired.');
    // In the new run the old words become a draft that is set aside. While the user speaks the box
    // shows only the new words, and the draft is back once those are sent.
    await start();
    await mic.partial('What is');
    expect(textWithLive(box)).toBe('What is');
    await mic.say('What is the weather?');
    await wait(3_000);
    expect([box.get(), sent]).toEqual(['Tell Bob that he is fired.', ['What is the weather?']]);
  });

  const elsewhere = 'This was already answered elsewhere.';
  // The columns are the case, the line said aloud, the finished phrase, further inputs and what
  // happens then. An empty phrase means that only the partial "In a" was heard.
  it.each<[string, string, string, Partial<HandsFreeInputs>, (rig: Rig) => unknown]>([
    ['their question was answered', elsewhere, 'In a folder', {}, ({ change }) => change({ asks: null })],
    ['the recogniser broke off', 'Not sent.', '', {}, ({ mic }) => mic.say('', 'error_7')],
    ['it was answered in mid-sentence', elsewhere, '', {}, ({ change }) => change({ asks: null })],
    ['the user ends the talk', 'Not sent.', 'In a folder', {}, ({ mic }) => mic.say('That’s all.')],
    ['the microphone fails', 'Not sent.', 'In a folder', { checkWords: true }, ({ mic }) => mic.say('', 'error_9')],
    [
      '“Did you mean …?” gets no answer',
      'Not sent.',
      'In a folder',
      { checkWords: true },
      async ({ mic }) => {
        // Four silent hearings are two passes of two, after which a question of the app is given
        // up.
        for (let hearing = 0; hearing < 4; hearing++) await mic.silence(6_000);
      },
    ],
  ])('are told of aloud when %s: “%s”', async (_, line, said, inputs, act) => {
    const rig = await started({ asks: openQuestion().question, ...inputs });
    const { mic, deps, box, sent } = rig;
    deps.voiceCheck.mockResolvedValue({ sure: false, gist: 'In a holder', spoken: false });
    await mic.partial('In a');
    if (said) await mic.say(said);
    await act(rig);
    await wait(1_000);
    // The words stay in the box in every case, if need be only the partial ones. The line is said
    // exactly once, as the user may not be looking at the screen.
    expect([box.get(), sent, deps.say.mock.calls]).toEqual([said || 'In a', [], [[line, '', { session: 'tides' }]]]);
  });

  it('are not said to be answered elsewhere when the user taps an answer during their countdown', async () => {
    const { mic, deps, state, press, change } = await started({ asks: openQuestion().question });
    await mic.say('In a folder');
    // The press shows that the user is at the screen and is answering by hand. The question then
    // vanishes through their own tap, so there is nothing to announce.
    await press();
    await change({ asks: null });
    expect([state().notice, deps.say.mock.calls]).toEqual(['', []]);
  });

  it.each(['What is', 'What is the weather?'])('stay out of the message “%s” when they were dictated', async (said) => {
    const { mic, box, sent, lateDictation } = await started();
    await mic.partial('What is');
    if (said !== 'What is') await mic.say(said);
    // The late dictation arrives either while the sentence is still being heard or during its
    // count. Both times it must end up as a draft and not slip into the message that is about to
    // go.
    lateDictation('Tell Bob that he is fired.');
    if (said === 'What is') await mic.say('What is the weather?');
    await wait(3_000);
    expect([box.get(), sent]).toEqual(['Tell Bob that he is fired.', ['What is the weather?']]);
  });

  it('show as “…” while they are written down, with a closed microphone', async () => {
    const { mic, box, state, line } = await started();
    await mic.speech();
    // The hearing is over but its text is still outstanding. "…" holds its place in the box until
    // `say` delivers the words.
    await mic.cut();
    await mic.closed();
    expect([textWithLive(box), state().micListening, line()]).toEqual(['…', false, 'Writing down what you said…']);
    await mic.say('Buy milk.');
    expect([textWithLive(box), state().isWriting]).toEqual(['Buy milk.', false]);
  });

  it('reach the draft when the loop ends before they are written down', async () => {
    const { loop, mic, box, sent } = await started();
    await mic.speech();
    // These words are delivered only after the stop. They must not be lost, but an ended loop may
    // not send them either, even after 10 s.
    mic.lateWords = 'And the last words';
    loop.stop();
    await wait(10_000);
    expect([box.get(), sent]).toEqual(['And the last words', []]);
  });
});

describe('what the user has typed', () => {
  const draft = 'My typed draft.';

  // The inputs are functions so that each case builds its own question and form when it runs.
  // Calls recorded by one case can't reach another.
  it.each<[string, () => Partial<HandsFreeInputs>, string[], string[]]>([
    ['stays after “cancel”', () => ({}), ['And thanks.', 'cancel'], []],
    ['stays when an option is picked', () => ({ asks: openQuestion().question }), ['blue'], []],
    ['stays when the question is answered in own words', () => ({ asks: openQuestion().question }), ['pink'], []],
    [
      'stays when a quick reply is picked',
      () => ({ chips: { offered: () => ['Not now'], send() {} } }),
      ['reply one'],
      [],
    ],
    ['is continued by a message', () => ({}), ['And thanks.'], ['My typed draft. And thanks.']],
  ])('%s', async (_, inputs, said, messages) => {
    const { mic, box, sent } = await started(inputs());
    box.set(draft);
    for (const words of said) await mic.say(words);
    await wait(3_000);
    // Orders and answers leave the typed draft alone. A message takes it along, and only then is
    // the box empty.
    expect([box.get(), sent]).toEqual([messages.length ? '' : draft, messages]);
  });
});

it.each([
  ['sends what the user has typed', 'Hello Bob', 'Hello Bob'],
  ['is a message when the box is empty', '', 'Send it.'],
])('“send it” %s', async (_, typed, message) => {
  const { mic, box, sent } = await started();
  box.set(typed);
  await mic.partial('send');
  await mic.say('Send it.');
  await wait(3_000);
  expect([box.get(), sent]).toEqual(['', [message]]);
});

it('sends no words later that were kept back, and then cancelled', async () => {
  const { mic, sent, change } = await started();
  for (const words of ['Delete the old tables.', 'No.']) await mic.say(words);
  // Speech comes in between, so the held words are no longer a running countdown but lie in the
  // box. "Cancel." must still reach them there; after it "Send it." finds nothing to release and
  // is a message itself.
  await change({ speechBusy: true }, 1_000);
  await change({ speechBusy: false }, 5_000);
  for (const words of ['Cancel.', 'Send it.']) await mic.say(words);
  await wait(3_000);
  expect(sent).toEqual(['Send it.']);
});

describe('a message that has waited for its photo', () => {
  const doubt = { sure: false, gist: 'run all the tests', spoken: false };
  it.each<[string, (rig: Rig) => unknown, (rig: Rig) => unknown]>([
    ['are being spoken', ({ mic }) => mic.partial('run the'), ({ mic }) => mic.say('run the tests')],
    ['count down', ({ mic }) => mic.say('run the tests'), () => {}],
    [
      'are asked about',
      async ({ mic, deps, change }) => {
        await change({ checkWords: true });
        deps.voiceCheck.mockResolvedValue(doubt);
        await mic.say('run the tests');
      },
      ({ mic }) => mic.say('yes'),
    ],
  ])('ends nothing when it leaves, or fails, while words %s', async (_, begin, goOn) => {
    const rig = await started();
    await begin(rig);
    // Both reports concern the earlier message. The loop says "Not sent." aloud but must not
    // mistake either for news of the words it is handling now, which are still sent exactly once.
    rig.loop.sent();
    rig.loop.sendFailed();
    await wait();
    expect([rig.mic.isOpen(), rig.deps.say.mock.calls]).toEqual([true, [['Not sent.', '', { session: 'tides' }]]]);
    await goOn(rig);
    await wait(3_000);
    expect([rig.sent, rig.phase()]).toEqual([['run the tests'], 'waiting']);
  });

  it('waits for “send it” when the photo could not be attached', async () => {
    const { mic, deps, sent, change } = await started();
    await mic.say('What is on this photo?');
    // The words refer to a photo that won't be there. The count is held and the user is told; they
    // can still decide to send the text alone.
    await change({ isFileLost: true }, 10_000);
    expect([sent, deps.say.mock.calls]).toEqual([[], [['Not sent.', '', { session: 'tides' }]]]);
    await mic.say('Send it.');
    expect(sent).toEqual(['What is on this photo?']);
  });

  it('leaves the microphone to the next one meanwhile', async () => {
    const { mic, draft, sent } = await started();
    // Such a message may not leave for some time, so no reply is to be expected yet. The loop
    // opens the microphone again instead of waiting.
    draft.waitsForFiles = () => true;
    for (const words of ['Look at this.', 'And this.']) {
      await mic.say(words);
      await wait(3_000);
    }
    expect([sent, mic.isOpen()]).toEqual([['Look at this.', 'And this.'], true]);
  });
});

describe('a message that could not be sent', () => {
  it.each(['sent', 'sendGivenUp'] as const)(
    'stops the loop until the user sends it again or gives it up: %s',
    async (after) => {
      const { loop, mic, line, change } = await waiting();
      loop.sendFailed();
      // A minute of nothing shows that the loop doesn't listen over the failure. A new message now
      // might be answered as if the failed one had arrived.
      await wait(60_000);
      expect([line(), mic.isOpen()]).toEqual(['Not sent.', false]);
      loop[after]();
      // With speech off the wait for a turn that never runs is 6 s, so 7 s are enough for the
      // microphone to open.
      await change({ speechOff: true }, 7_000);
      expect(mic.isOpen()).toBe(true);
    },
  );
});

it('listens for a question that comes after a failed message, and says that its answer was not sent', async () => {
  const { question, form } = openQuestion();
  const { loop, mic, line, change } = await waiting({ speechOff: true });
  loop.sendFailed();
  // The failure alone would keep the microphone closed, as in the test above. A question needs an
  // answer and opens it all the same; the failure is shown again once that answer has been given.
  await change({ asks: question }, 500);
  expect(line()).toMatch(/^Say an option’s number/);
  form.nextPart = () => 0;
  await mic.say('blue');
  await wait(3_500);
  expect([line(), mic.isOpen()]).toEqual(['Not sent.', true]);
});

describe('checking and confirming', () => {
  const messy = 'um so like i was uh thinking we could um go';
  const tidy = { on: true, person: 'Ana', chat: () => 'Ana: Hi', intent: 'warm' };

  async function doubted(words: string, inputs?: Partial<HandsFreeInputs>, spoken = false) {
    const rig = await started({ checkWords: true, ...inputs });
    // The check is set after the start and before the words, so it applies to this phrase. `gist`
    // is what the app offers as the meaning, and `spoken` tells whether the question is also read
    // aloud.
    rig.deps.voiceCheck.mockResolvedValue({ sure: false, gist: 'run all the tests', spoken });
    await rig.mic.say(words);
    return rig;
  }

  it('lets the question be read, ignores its echo, and on yes sends the words as heard', async () => {
    const { mic, deps, sent, change, line } = await doubted('run the chests', {}, true);
    expect(deps.voiceCheck.mock.calls[0]?.[0]).toMatchObject({ say: 'Did you mean: {gist}?' });
    expect(line()).toBe('Did you mean: run all the tests? Say yes or no.');
    await change({ speechBusy: true }, 8_000);
    // The question has been read for 8 s. Two seconds after it the microphone is still closed, and
    // one second later it is open.
    await change({ speechBusy: false }, 2_000);
    expect(mic.isOpen()).toBe(false);
    await wait(1_000);
    await change({ speechBusy: true }, 500);
    await mic.speech();
    // These are words from the question itself, heard while speech is playing. They are dropped,
    // and the question stays open for the real yes.
    await mic.say('mean run all');
    await change({ speechBusy: false }, 2_000);
    await mic.partial('yes');
    await mic.say('yes');
    // The yes lets "run the chests" go as it was heard. The gist "run all the tests" only served
    // the question.
    expect(sent).toEqual(['run the chests']);
  });

  // What follows the yes is added as a sentence of its own, unless it merely agrees, orders the
  // sending or repeats the whole message. Repeating the gist sends the gist instead, and an answer
  // without a yes replaces the message.
  it.each([
    ['Yes, and the charts too.', 'Update the tight tables. And the charts too.'],
    ['Yes, not the charts.', 'Update the tight tables. Not the charts.'],
    ['Yes, of course.', 'Update the tight tables.'],
    ['Yes at six', 'Update the tight tables. At six'],
    ['Perfect, send it now.', 'Update the tight tables.'],
    ['The tide tables.', 'The tide tables.'],
    ['Yes, update the tight tables.', 'Update the tight tables.'],
    ['Yes, run all the tests.', 'run all the tests.'],
    ['Yes, the tight tables.', 'Update the tight tables. The tight tables.'],
    ['Yes, but don’t update the tight tables.', 'Update the tight tables. But don’t update the tight tables.'],
  ])('after “%s” the agent gets “%s”', async (answer, message) => {
    const { mic, deps, sent } = await doubted('Update the tight tables.');
    // The later words are themselves checked. This makes that check certain, so no second question
    // gets in the way of the expected message.
    deps.voiceCheck.mockResolvedValue({ sure: true, gist: '', spoken: false });
    await mic.say(answer);
    await wait(3_000);
    expect(sent).toEqual([message]);
  });

  it.each(['No, for six.', 'No, don’t.', 'No, that’s not what I said.', 'Nein, bloß nicht.'])(
    'holds the message back after “%s”',
    async (answer) => {
      const { mic, box, sent } = await doubted('Update the tight tables.');
      await mic.say(answer);
      await wait(6_000);
      // What follows the "no" may be a correction, so the box is only required to contain the
      // message. Nothing may leave it in the 6 s.
      expect([sent, box.get()]).toEqual([[], expect.stringContaining('Update the tight tables.')]);
    },
  );

  // "no" throws the words away and listens for better ones. "stop" says nothing about them, so
  // they stay in the box.
  it.each([
    ['no', 'listening', 'sayAgain', ''],
    ['stop', 'off', 'endedStop', 'run the chests'],
  ])('sends nothing after “%s”', async (answer, phase, notice, left) => {
    const { mic, box, state } = await doubted('run the chests');
    await mic.partial(answer);
    await mic.say(answer);
    expect({ ...state(), box: box.get() }).toMatchObject({ phase, notice, gist: '', box: left });
  });

  it('holds a message together with words that may not belong to it, until it is told to send them', async () => {
    const { mic, sent, line } = await doubted('Book a table for sex.');
    // The phrase neither answers the question nor resembles the message, and may have been meant
    // for somebody else. Both are kept together without a count, and then "Schick es ab." is an
    // order, as after any hold.
    await mic.say('My hands are wet.');
    expect(line()).toBe('Not sent.');
    await wait(10_000);
    expect(sent).toEqual([]);
    await mic.say('Schick es ab.');
    expect(sent).toEqual(['Book a table for sex. My hands are wet.']);
  });

  it('checks other words again, but only twice in a row', async () => {
    const { mic, deps, box, phase } = await doubted('run the chests');
    await mic.say('run the vests');
    await mic.say('run the rests');
    // The first two phrases are checked. The third goes straight to the countdown, so that a user
    // whom the check keeps misunderstanding isn't asked for ever. Each phrase has replaced the one
    // before.
    expect([deps.voiceCheck.mock.calls.length, phase(), box.get()]).toEqual([2, 'countdown', 'run the rests']);
  });

  it('rests after two passes of silence, and leaves the words in the box', async () => {
    const { mic, box, phase, sent } = await doubted('run the chests');
    for (let hearing = 0; hearing < 4; hearing++) await mic.silence(6_000);
    // `slice(1)` skips the opening at the start. Each pass has a hearing with a chime and then a
    // silent one, so two passes give [true, false, true, false].
    expect([phase(), sent, mic.chimes.slice(1)]).toEqual(['idle', [], [true, false, true, false]]);
    expect(box.get()).toBe('run the chests');
  });

  it.each([
    ['yes', 'Tidied.', [['tides', 'warm']]],
    ['enviar el mío', messy, []],
    ['No, send mine.', messy, []],
    ['Yes, this one.', 'Tidied.', [['tides', 'warm']]],
  ])('offers messy words to a person tidied, and obeys “%s”', async (answer, message, reported) => {
    const { mic, deps, sent, state } = await doubted(messy, { tidy });
    // This yes answers "Did you mean …?". The tidied version is offered only after that, and the
    // next answer chooses between the two texts; nothing may be sent before it.
    await mic.say('yes');
    expect([state().tidy, sent]).toEqual(['Tidied.', []]);
    await mic.say(answer);
    expect([sent, deps.noteTidySent.mock.calls]).toEqual([[message], reported]);
  });

  it('lets no offer on the screen hold up what was added to checked words', async () => {
    const { mic, deps, sent } = await started({ tidy });
    deps.tidyText.mockResolvedValue({ messy: false, tidy: '', spoken: false, why: '' });
    await mic.say(messy);
    await mic.say('um at six');
    await wait(3_000);
    // The message grew after its first part was checked. The mark must belong to the joined text
    // that is really sent, or the page would stop it for an offer once more.
    expect(sent.map((message) => [message, takeVetted(message)])).toEqual([[`${messy} um at six`, true]]);
  });

  it('ignores a check that answers after the loop was stopped', async () => {
    const { loop, mic, deps, box, phase } = await started({ checkWords: true });
    deps.voiceCheck.mockImplementation(async () => {
      // The loop is stopped inside the check, so the verdict reaches a loop that is already off.
      // Even a certain one must not start a countdown; the words just stay in the box.
      loop.stop();
      return { sure: true, gist: '', spoken: false };
    });
    await mic.say('run the tests');
    expect([phase(), box.get(), mic.isOpen()]).toEqual(['off', 'run the tests', false]);
  });
});

describe('with the page hidden', () => {
  const chips = { offered: () => ['Yes', 'Deploy it'], send: vi.fn() };

  // In view some of these would pick a chip or send at once. With the page hidden they may be
  // meant for somebody in the room, so they are kept word for word, even the "send it" at the end
  // of a longer phrase.
  it.each(['Hello everybody.', 'Yes.', 'Deploy it.', 'Print it, send it.', 'Hallo zusammen.'])(
    '“%s” into a microphone that was open before waits for “send it”',
    async (words) => {
      const { mic, deps, box, sent, state } = await started({ chips });
      // Hidden only after the start, because the case is a microphone that was already open when
      // the user turned away.
      deps.isHidden.mockReturnValue(true);
      await mic.speech();
      await mic.say(words);
      await mic.say('Can you hear me?');
      await wait(10_000);
      expect([box.get(), sent, state().picking]).toEqual([`${words} Can you hear me?`, [], '']);
      expect(deps.say.mock.calls).toEqual([['Not sent.', '', { session: 'tides' }]]);
      await mic.say('Send it.');
      expect([sent, chips.send.mock.calls]).toEqual([[`${words} Can you hear me?`], []]);
    },
  );

  it('picks and sends as in view once a reply was heard, until the user turns away again', async () => {
    const { question, form } = openQuestion();
    const { mic, deps, sent, change } = await started();
    await mic.say('Run the tests.');
    // The page is hidden after the words were said. They were spoken in view, so their count goes
    // on.
    deps.isHidden.mockReturnValue(true);
    await wait(3_000);
    expect(sent).toEqual(['Run the tests.']);
    // A reply that is read aloud with the page hidden counts as being back in the conversation, so
    // the following answer may pick an option without "send it".
    await change({ asks: question, speechBusy: true }, 1_000);
    await change({ speechBusy: false }, 3_000);
    await mic.say('The second one.');
    await wait(3_000);
    expect(form.pick).toHaveBeenCalledExactlyOnceWith(0, [2]);
    await change({ asks: null, speechBusy: true }, 1_000);
    await change({ speechBusy: false }, 3_000);
    // Showing the page and hiding it again ends that. What is said next may be meant for others,
    // although a reply was heard before.
    deps.isHidden.mockReturnValue(false);
    await wait(500);
    deps.isHidden.mockReturnValue(true);
    await mic.speech();
    await mic.say('Hello everybody.');
    await wait(10_000);
    expect(sent).toEqual(['Run the tests.']);
  });

  it('a reply that nobody has read aloud brings nobody back', async () => {
    const { mic, deps, sent } = await waiting({ speechOff: true });
    deps.isHidden.mockReturnValue(true);
    await wait(10_000);
    // The loop listens again after the silent turn, but the user has heard nothing. Their words
    // are therefore held like those of anybody in the room.
    await mic.speech();
    await mic.say('Hello everybody.');
    await wait(10_000);
    expect(sent).toEqual(['run the tests']);
  });

  it.each(['Never mind.', 'Cancel.', 'Undo.', 'Clear.'])(
    '“%s” to somebody else deletes no message, but holds it back',
    async (words) => {
      const { mic, deps, box, sent } = await started();
      await mic.say('Run the tests.');
      deps.isHidden.mockReturnValue(true);
      await mic.speech();
      // In view these would delete the message. From somebody who may not be talking to the app,
      // they do the smaller thing and hold it, which can still be undone.
      await mic.say(words);
      await wait(10_000);
      expect([box.get(), sent, deps.say.mock.calls]).toEqual([
        'Run the tests.',
        [],
        [['Not sent.', '', { session: 'tides' }]],
      ]);
    },
  );

  it('held words outlast a closed microphone, which a tap opens again for “send it”', async () => {
    const { loop, mic, deps, box, sent, line } = await started();
    deps.isHidden.mockReturnValue(true);
    await mic.speech();
    await mic.say('It says disk full.');
    deps.isHidden.mockReturnValue(false);
    // Three silent hearings close the microphone. The held words must survive that and remain
    // available to "Send it." after the tap.
    for (let hearing = 0; hearing < 3; hearing++) await mic.silence(6_000);
    expect([mic.isOpen(), line()]).toEqual([false, expect.stringMatching(/^Heard nothing/)]);
    loop.tap();
    await wait(500);
    expect(box.get()).toBe('It says disk full.');
    await mic.partial('Send');
    await mic.say('Send it.');
    expect([box.get(), sent]).toEqual(['', ['It says disk full.']]);
  });

  // The third column is the app's line that was heard last, or undefined after a reply. After "Not
  // sent." an order such as "Try again." means the held words. After a reply it may be an answer
  // to that, so it becomes a message of its own; "Schick es ab." still releases the held words.
  it.each([
    ['Try again.', 'the app has said “Not sent.”', 'Not sent.', 'Can you close the door?'],
    ['Try again.', 'a reply was read', undefined, 'Try again.'],
    ['Schick es ab.', 'a reply was read', undefined, 'Can you close the door?'],
    ['Yes, send it.', 'a reply was read', undefined, 'Yes, send it.'],
    ['はい送信して', 'a reply was read', undefined, 'はい送信して'],
    ['Perfect send it', 'a reply was read', undefined, 'Perfect send it'],
    ['Send it again.', 'a reply was read', undefined, 'Send it again.'],
    ['Yes, send it again.', 'the app has said “Not sent.”', 'Not sent.', 'Can you close the door?'],
  ])('“%s” after %s', async (said, _, line, message) => {
    const { loop, mic, deps, sent } = await started();
    deps.isHidden.mockReturnValue(true);
    await mic.speech();
    await mic.say('Can you close the door?');
    deps.isHidden.mockReturnValue(false);
    for (let hearing = 0; hearing < 3; hearing++) await mic.silence(6_000);
    deps.lastHeard.mockReturnValue({ session: 'tides', line });
    loop.tap();
    await wait(500);
    await mic.say(said);
    await wait(3_000);
    expect(sent).toEqual([message]);
  });

  it('what was held waits in the box while a reply is read and answered', async () => {
    const { mic, deps, box, sent, change } = await started();
    deps.isHidden.mockReturnValue(true);
    await mic.speech();
    await mic.say('Can you close the door?');
    await change({ speechBusy: true, replies: () => ['The mail is ready. Shall I send it?'] }, 3_000);
    expect(mic.isOpen()).toBe(false);
    await change({ speechBusy: false }, 3_000);
    await mic.say('Yes, send it.');
    await wait(3_000);
    expect([box.get(), sent]).toEqual(['Can you close the door?', ['Yes, send it.']]);
  });

  it.each([
    ['Yes.', 'Ran the tests. Yes.'],
    ['Never mind.', 'Ran the tests.'],
  ])('“%s” to somebody else answers no question of the app', async (words, message) => {
    const { mic, deps, sent, phase } = await started({ checkWords: true });
    deps.voiceCheck.mockResolvedValueOnce({ sure: false, gist: 'Run the tests', spoken: false });
    await mic.say('Ran the tests.');
    expect(phase()).toBe('confirming');
    // Hidden while the question of the app is open. "Yes." then isn't taken as consent but added
    // to the held message, while "Never mind." neither deletes the message nor becomes part of it.
    deps.isHidden.mockReturnValue(true);
    await mic.speech();
    await mic.say(words);
    await wait(10_000);
    expect(sent).toEqual([]);
    await mic.say('Send it.');
    expect(sent).toEqual([message]);
  });
});

describe('waiting for the reply', () => {
  async function opensAfter(isOpen: () => boolean): Promise<number> {
    const from = Date.now();
    // The time moves in steps of 250 ms, so the results are multiples of that. The limit of five
    // minutes ends the loop if the microphone never opens.
    while (!isOpen() && Date.now() - from < 300_000) await wait(250);
    return Date.now() - from;
  }

  // Measured from the sending. Where a reply may still be read the loop waits longer, and longest
  // on the phone; with speech off there is nothing to listen for and 6 s suffice.
  it.each([
    ['in a browser', false, false, 14_250],
    ['on the phone', true, false, 21_250],
    ['with speech off', false, true, 6_000],
  ])('gives up on a turn that never ran nor spoke, %s', async (_, onPhone, speechOff, ms) => {
    const { mic, phone } = await waiting({ speechOff });
    phone.enabled = onPhone;
    expect(await opensAfter(mic.isOpen)).toBe(ms);
  });

  it('listens a second after the phone falls silent, and does not wait for a stuck player for good', async () => {
    const { loop, mic, phone, change } = await waiting();
    Object.assign(phone, { enabled: true, playing: true });
    await wait(10_000);
    phone.playing = false;
    // One second of silence and the next look make 1,250 ms. Speech that never ends is given two
    // minutes, after which the same 1,250 ms follow: 121,250 ms.
    expect(await opensAfter(mic.isOpen)).toBe(1_250);
    loop.sent();
    await change({ speechBusy: true });
    expect(await opensAfter(mic.isOpen)).toBe(121_250);
  });

  it('notices a turn that begins and ends between two looks', async () => {
    const { mic, change } = await waiting({ speechOff: true });
    await change({ isRunning: true });
    await change({ isRunning: false });
    // The turn is over before the loop looks again. If it were missed, the loop would wait the
    // full 6 s for a turn that never ran; instead the next look at 250 ms listens.
    expect(await opensAfter(mic.isOpen)).toBe(250);
  });

  it('listens after a thinking line, and goes back to waiting when nothing is said', async () => {
    const { mic, state, change } = await waiting();
    await change({ isRunning: true, speechBusy: true, speechThinking: true }, 1_000);
    await change({ speechBusy: false, speechThinking: false }, 3_000);
    // The agent is still at work, so silence here isn't a reason to rest. The loop goes back to
    // waiting without a notice and leaves the microphone closed for the rest of the minute.
    await mic.silence(1_000);
    await wait(60_000);
    expect([state().phase, state().notice, mic.isOpen()]).toEqual(['waiting', '', false]);
  });

  it('keeps the microphone closed while the replies to several messages are read', async () => {
    const { mic, change } = await waiting();
    await change({ isRunning: true }, 1_000);
    await change({ isRunning: false, speechBusy: true }, 1_000);
    await change({ isRunning: true }, 1_000);
    // The first reply has been read, but another turn is running, so 10 s without speech don't
    // open the microphone. Nor do the 5 s after that turn, since its reply hasn't been read yet.
    await change({ speechBusy: false }, 10_000);
    await change({ isRunning: false, replies: () => ['The second.'] }, 5_000);
    expect(mic.isOpen()).toBe(false);
    await change({ speechBusy: true }, 1_000);
    await change({ speechBusy: false }, 3_000);
    expect(mic.isOpen()).toBe(true);
    await change({ speechBusy: true, replies: () => ['The third.'] });
    expect(mic.isOpen()).toBe(false);
  });

  it('listens after an answer that is read right after the thinking line', async () => {
    const { mic, change } = await waiting();
    await change({ isRunning: true, speechBusy: true, speechThinking: true }, 1_000);
    // The speech runs on from the thinking line into the answer without a pause. The loop must not
    // count that as already heard, and so waits until all of it is over.
    await change({ isRunning: false, speechThinking: false }, 5_000);
    await change({ speechBusy: false });
    expect(await opensAfter(mic.isOpen)).toBe(2_750);
  });

  it('interrupts once, and listens when the phone has fallen silent', async () => {
    const onInterrupt = vi.fn(async () => {});
    const { loop, mic, phone } = await waiting({ onInterrupt });
    Object.assign(phone, { enabled: true, playing: true });
    await wait(1_000);
    loop.tap();
    // The second tap comes while the first interrupt is still taking effect. It may not interrupt
    // again, and the microphone stays closed as long as the phone is still playing.
    loop.tap();
    await wait(1_500);
    phone.playing = false;
    expect([await opensAfter(mic.isOpen), onInterrupt.mock.calls.length]).toEqual([500, 1]);
  });

  describe('a press on the mic key as a reply begins', () => {
    const reading = { speechBusy: true, speechHere: true };

    async function pressed(inputs: Partial<HandsFreeInputs> = {}) {
      const onInterrupt = vi.fn(async () => {});
      const rig = await waiting({ onInterrupt });
      await rig.change({ isRunning: true, ...inputs }, 300);
      const pressedAt = Date.now();
      rig.loop.tap();
      await wait(500);
      // The reply begins at a time, and the server tells of it later.
      const begins = (at: number) => rig.deps.wasReading.mockImplementation((time) => at <= time);
      const silenced = () => [rig.deps.stopReading.mock.calls.length, onInterrupt.mock.calls.length];
      return { ...rig, pressedAt, begins, silenced };
    }

    it('ends the reading and listens, while the agent may be at work on a newer message', async () => {
      const { mic, silenced } = await pressed(reading);
      // The pair counts stopped readings and interrupted turns. Only the reading ends, because the
      // running turn may belong to a newer message.
      expect([mic.isOpen(), silenced()]).toEqual([true, [1, 0]]);
    });

    it('does so, too, when the page learns only later that it had begun', async () => {
      const { mic, sent, pressedAt, begins, silenced, change } = await pressed();
      // The reading began 300 ms before the press but reaches the page more than 500 ms later. The
      // press was meant for it and must still silence it.
      begins(pressedAt - 300);
      await change(reading, 100);
      expect([mic.isOpen(), silenced()]).toEqual([true, [1, 0]]);
      await mic.say('Not the charts.');
      await wait(3_000);
      expect(sent).toEqual(['run the tests', 'Not the charts.']);
    });

    it('silences no reply that begins after it, nor one after the next message', async () => {
      const { loop, mic, pressedAt, begins, silenced, change } = await pressed();
      begins(pressedAt + 300);
      await change(reading, 100);
      expect([mic.isOpen(), silenced()]).toEqual([false, [0, 0]]);
      await change({ speechBusy: false, speechHere: false });
      loop.tap();
      await wait();
      await mic.say('Not the charts.');
      await wait(3_000);
      // By this answer the old press would now fall within the reading. A message has been sent
      // since, which uses the press up, so the new reply is left alone.
      begins(pressedAt);
      await change(reading, 100);
      expect(silenced()).toEqual([0, 0]);
    });
  });

  // A failed interrupt and a missing one both switch the loop off, but with different notices:
  // only the failure is reported as one.
  it.each([
    ['fails', () => Promise.reject(new Error('offline')), 'interruptFailed'],
    ['is not offered', undefined, 'endedTap'],
  ])('ends when the interrupt %s', async (_, onInterrupt, notice) => {
    const { loop, state } = await waiting({ onInterrupt });
    loop.interrupt();
    await wait();
    expect(state()).toMatchObject({ on: false, notice });
  });
});
