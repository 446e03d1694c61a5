/*
 * Exercises the dictation controller from the outside, on a fake clock. Each test builds its own
 * dictation through `testDictation`, feeds it recogniser results (`partial`, `segment`, `hear`) or
 * recorded speech (`mic.speak`), moves time on with `wait`, and then compares the text box, the
 * list of sent messages, the controller's state and the mocked `deps`. The groups cover a
 * recogniser that keeps running over pauses, recordings that a server writes down, a recogniser
 * that ends at each pause, and launches by a user who may not be looking. Order matters
 * throughout: the same words can be a command, an answer or plain text, depending on what came
 * before them and how much time has passed.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { type TextKey, translate } from '~/i18n/runtime';
import { sleep } from '~/lib/time';
import { openQuestion } from '~/speech/handsFree/testLoop';
import { takeVetted } from '~/speech/tidy/tidyOffer';
import type { DictationDeps } from './deps';
import { testDictation, wait } from './testDictation';

// The fake clock has to be in place before a dictation is built, so that its countdowns and
// timeouts land on it. `void` drops the call's result, as Vitest gives the return value of this
// hook a meaning of its own: a returned function runs as cleanup.
beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

/**
 * Brings a dictation to the point where the user has pressed and the controller listens, but the
 * microphone may still be opening: the first test sees `opening: true` until it calls `ready()`.
 * Tests that begin with a launch, or that must change the microphone first, call `testDictation`
 * themselves.
 */
function listening(setup: Parameters<typeof testDictation>[0] = {}) {
  const dictation = testDictation(setup);
  dictation.press(true);
  dictation.controller.listen();
  return dictation;
}
/**
 * Derived from the helper, so that the callbacks in the tables below can destructure what it
 * returns and stay typed when the helper changes.
 */
type Dictation = ReturnType<typeof listening>;

describe('a recogniser that goes on after a pause', () => {
  // Follows one message through its whole life: opening, ready, partial words, final words,
  // countdown, sent. The later tests change one step of this path each, so a failure here usually
  // explains many others.
  test('words in a blank box show as they come, count down and are sent once', async () => {
    const { ready, partial, segment, shown, state, sent, deps, isRecognising } = listening();
    expect(state()).toMatchObject({ listening: true, opening: true });
    ready();
    expect(state()).toMatchObject({ listening: true, opening: false });
    partial('run the');
    expect(shown()).toBe('run the');
    segment('run the tests');
    expect(state()).toMatchObject({ listening: true, sendIn: 3, offer: true });
    // One millisecond short of the 3 s countdown. `sendIn` still shows 1 rather than 0, so the
    // seconds are rounded up and 0 is left to mean that no countdown runs.
    await wait(2_999);
    expect([state().sendIn, sent]).toEqual([1, []]);
    // Waits far beyond the missing millisecond, so that a second send would show up in `sent` or
    // in the calls of `noteVoiceSent`.
    await wait(10_000);
    expect([sent, state().listening, isRecognising()]).toEqual([['run the tests'], false, false]);
    expect(deps.noteVoiceSent).toHaveBeenCalledOnce();
  });

  // Only the spoken part, “hello again”, is announced, and not the typed “Dear Ann,” before it.
  // `hear('')` plays the recogniser's end after the stop; an announcement before that point could
  // be picked up as dictation.
  test('what was written is announced once the microphone is closed, which would hear it', async () => {
    const { segment, controller, deps, hear } = listening({ text: 'Dear Ann,' });
    segment('hello');
    segment('again');
    controller.stop();
    expect(deps.announce).not.toHaveBeenCalled();
    await hear('');
    expect(deps.announce).toHaveBeenCalledExactlyOnceWith('hello again');
  });

  // Each row acts when 2 s of the 3 s countdown have passed; the last column is the text that must
  // then be in the box. “Stop.” is obeyed and leaves no trace, while phrases such as “Wait.” or
  // “Send it off.” end the countdown and are also kept as text, so “hello” becomes “hello Wait.”.
  test.each<[string, (dictation: Dictation) => void, string]>([
    ['a press', ({ press }) => press(), 'hello'],
    ['the mic key', ({ controller }) => controller.stop(), 'hello'],
    ['typing', ({ box }) => box.set('hello!'), 'hello!'],
    ['a partial', ({ partial }) => partial('and'), 'hello'],
    ['more words', ({ segment }) => segment('and you'), 'hello and you'],
    ['“stop”', ({ segment }) => segment('Stop.'), 'hello'],
    ...['No.', 'Please don’t.', 'Nein.', 'Send it off.', 'Schick es ab.', 'Wait.', 'No, cancel.'].map(
      (words): [string, (dictation: Dictation) => void, string] => [
        `“${words}”`,
        ({ segment }) => segment(words),
        `hello ${words}`,
      ],
    ),
    ['leaving', ({ leave }) => leave(), 'hello'],
  ])('%s ends the countdown and keeps the words', async (_, act, text) => {
    const dictation = listening();
    dictation.segment('hello');
    await wait(2_000);
    act(dictation);
    // Long enough for the old countdown, and for one that wrongly started again, to have sent the
    // message.
    await wait(10_000);
    expect([dictation.sent, dictation.box.get(), dictation.state().sendIn]).toEqual([[], text, 0]);
  });

  // `text` is in the box before the microphone opens, `said` are the final phrases in order, and
  // the other columns are the outcome after 10 s. Text that was there before keeps a message from
  // sending itself, but a spoken “send” takes it along: “a”, then “b”, then “send” gives “a b”. In
  // the row with “clear”, “c” and two times “undo”, the box ends as “a b”: “c” is gone and “b” is
  // back. “Delete everything.” is a message when nothing was spoken before it.
  test.each([
    { text: 'Dear Ann,', said: ['hello'], box: 'Dear Ann, hello', sent: [], open: true },
    { text: '', said: ['send', 'undo'], box: '', sent: [], open: true },
    { text: '', said: ['Buy milk, send it'], box: '', sent: ['Buy milk'], open: false },
    { text: '', said: ['Delete the old log files.'], box: '', sent: ['Delete the old log files.'], open: false },
    { text: '', said: ['Delete everything.'], box: '', sent: ['Delete everything.'], open: false },
    { text: 'a', said: ['b', 'send'], box: '', sent: ['a b'], open: false },
    { text: 'a', said: ['b', 'Senden.'], box: '', sent: ['a b'], open: false },
    { text: '', said: ['Send it.'], box: '', sent: ['Send it.'], open: false },
    { text: 'a', said: ['b', 'clear', 'c', 'undo', 'undo'], box: 'a b', sent: [], open: true },
    { text: 'a', said: ['clear'], box: 'a', sent: [], open: true },
    { text: 'a', said: ['Clear everything.'], box: 'a Clear everything.', sent: [], open: true },
  ])('$said said after “$text”', async ({ text, said, ...expected }) => {
    const { segment, box, sent, state } = listening({ text });
    for (const words of said) segment(words);
    await wait(10_000);
    expect({ box: box.get(), sent, open: state().listening }).toEqual(expected);
  });

  // Builds a row for words that sound like an edit but have to be kept: the expected text is
  // simply both phrases joined by a space.
  const text = (said: string, words: string) => [said, words, `${said} ${words}`];
  // The first column is a small script: ` | ` separates phrases, and `typed: ` marks text that is
  // set in the box instead of being spoken. Edits reach spoken words only. After “typed: Dear Ann,
  // | buy milk”, “delete milk” leaves “Dear Ann, buy”, but “delete Ann” finds no spoken “Ann” and
  // is added as text. Where a word occurs twice, the last one goes: “Buy eggs, milk and eggs.”
  // becomes “Buy eggs, milk and”.
  test.each([
    ['buy milk and eggs', 'delete eggs', 'buy milk and'],
    ['Buy eggs, milk and eggs.', 'Delete eggs.', 'Buy eggs, milk and'],
    ['hello world, again', 'delete world', 'hello again'],
    ['call Bob at five | delete at five', 'at six', 'call Bob at six'],
    ...['undo that', 'Delete that.', 'delete last', 'never mind', 'scratch that'].map((edit) => [
      'buy milk | buy bread',
      edit,
      'buy milk',
    ]),
    ...['clear all', 'clear everything', 'clear it', 'delete all', 'Delete everything.', 'clear'].map((edit) => [
      'buy milk | buy bread',
      edit,
      '',
    ]),
    ['buy milk | buy bread | clear all', 'undo that', 'buy milk buy bread'],
    ['typed: Dear Ann, | buy milk', 'delete milk', 'Dear Ann, buy'],
    ['typed: Dear Ann, | buy milk', 'clear all', 'Dear Ann,'],
    ['typed: Dear Ann, | buy milk', 'delete Ann', 'Dear Ann, buy milk delete Ann'],
    ['buy milk | typed: buy milk for Ann', 'delete milk', 'buy for Ann'],
    ['buy milk | typed: Please buy milk | typed: Please buy milk now', 'clear', 'Please now'],
    ['Are you coming.', 'Question mark.', 'Are you coming?'],
    text('The old log files are huge.', 'Delete the old log files.'),
    text('Nobody uses main.ts.', 'Delete main.ts.'),
    text('They are all broken.', 'Delete them.'),
    text('The disk is full.', 'Delete old log files.'),
    text('The disk is full.', 'Delete my downloads.'),
    text('I broke the parser.', 'Undo that change in the parser.'),
    text('Look at the report.', 'Delete the last sentence.'),
    text('The folder is full of old logs.', 'Delete everything in it.'),
    text('The folder is full of old logs.', 'Please delete everything.'),
    text('Der Ordner ist voll.', 'Lösche alles.'),
  ])('after “%s”, “%s” leaves “%s”, unsent', async (before, said, expected) => {
    const { segment, box, sent } = listening();
    for (const phrase of `${before}`.split(' | ')) {
      // 7 is the length of `typed: `, including its space.
      if (phrase.startsWith('typed: ')) box.set(phrase.slice(7));
      else segment(phrase);
    }
    segment(`${said}`);
    // An edit must not leave a countdown running either, which is why `sent` is checked after 10 s
    // for each row.
    await wait(10_000);
    expect([box.get(), sent]).toEqual([expected, []]);
  });

  // The labels name the columns, since two strings next to each other are easily swapped. `sent`
  // is what has left the box in the end, not what was said.
  type Unseen = [said: string, box: string, isOpen: boolean, sent: string[]];
  test.each<Unseen>([
    ...[
      'It broke again.',
      'Yes.',
      'Deploy it.',
      'reply two',
      'Send that to Bob.',
      'Delete everything.',
      'Delete that.',
    ].map((said): Unseen => [said, `Buy milk. ${said}`, true, []]),
    ['Send it.', '', false, ['Buy milk.']],
    ['Never mind.', 'Buy milk.', true, []],
    ['Undo.', 'Buy milk.', true, []],
    ["That's all.", 'Buy milk.', false, []],
    ['Arrête.', 'Buy milk.', false, []],
  ])('“%s”, said while the page was hidden, leaves “%s”', async (said, expected, isOpen, sent) => {
    // `deps.isHidden` reads this variable at each call, so the test can hide and show the page in
    // mid-sentence.
    let isHidden = false;
    const chips = { offered: () => ['Sounds good', 'Not now'], send: vi.fn() };
    const dictation = listening({ chips, deps: { isHidden: () => isHidden } });
    dictation.segment('Buy milk.');
    dictation.press(true);
    isHidden = true;
    dictation.partial(said);
    isHidden = false;
    // The page is visible again when the final words arrive. That the sentence began out of sight
    // is known only from the partial, so a check made at this moment alone would miss it. Ordinary
    // phrases then stay as text in the box, even “reply two”, which would otherwise pick a quick
    // reply; “Send it.” and “Never mind.” still act.
    dictation.segment(said);
    await wait(10_000);
    expect([dictation.box.get(), dictation.state().listening, dictation.sent]).toEqual([expected, isOpen, sent]);
    expect(chips.send).not.toHaveBeenCalled();
  });

  // Compare “Send it.” and “Delete everything.” in the tables above: here typing has come in
  // between, so the sentence is added after the typed “Now”, and the microphone stays open.
  test('a sentence that begins like a command is text once the user has typed', () => {
    const { segment, box, state } = listening();
    segment('Check the report.');
    box.set('Check the report. Now');
    segment('Delete the old log files.');
    expect([box.get(), state().listening]).toEqual(['Check the report. Now Delete the old log files.', true]);
  });

  // The columns are the spoken text, what is typed into it, the index where typing starts, and
  // what must survive once the spoken words are cleared. Some rows are ambiguous by text alone:
  // “m” typed at 4 in “buy milk” gives “buy mmilk”, where either “m” could be the new one.
  test.each([
    ['buy milk', 'Bob, ', 0, 'Bob,'],
    ['the tables are ready', 'today ', 0, 'today'],
    ['buy milk', 'more ', 4, 'more'],
    ['buy milk', ' knots', 8, 'knots'],
  ])('in the spoken “%s”, the typed “%s” at %i stays', (spoken, typed, at, left) => {
    // Read through the closure at each call of `selection`, so the loop below can move the caret
    // before it reports each new text.
    let start = 0;
    const caret = { selection: () => ({ start, end: start }) };
    const { segment, type, box, state } = listening({ deps: { caret } });
    segment(spoken);
    // Types one character at a time, as a keyboard does. For “more ” at 4, the first pass puts the
    // caret at 5 and passes “buy mmilk”, the second puts it at 6 and passes “buy momilk”. The
    // caret has to move first, because it tells which letters are new.
    for (let count = 1; count <= typed.length; count++) {
      start = at + count;
      type(spoken.slice(0, at) + typed.slice(0, count) + spoken.slice(at));
    }
    // The first “clear all” takes the spoken letters on both sides of the typed ones. The second
    // finds nothing spoken any more and so becomes text itself, which proves that no typed word
    // still counts as spoken. `trim` ignores the spaces left at the edges.
    segment('clear all');
    expect(box.get().trim()).toBe(left);
    segment('clear all');
    expect([box.get().trim(), state().listening]).toEqual([`${left} clear all`, true]);
  });

  // `unsent` returns the phrases that were spoken before this page existed, and they are looked up
  // in the text that the box starts with. “And” between the two phrases was typed, so it stays.
  // The Japanese row has no spaces between its sentences, so the phrases cannot be found by
  // splitting at blanks.
  test.each([
    ['Dear Ann, buy milk. And eggs', ['buy milk.', 'eggs'], 'Dear Ann, And'],
    ['牛乳を買って。卵も。', ['牛乳を買って。', '卵も。'], ''],
  ])('of “%s”, what was spoken on an earlier page can be edited, and typed words stay', (text, unsent, left) => {
    const { segment, box } = listening({ text, unsent: () => unsent });
    segment('Delete everything.');
    expect(box.get()).toBe(left);
  });

  // Repeating “undo” switches between two states: the cleared words come back behind the typed
  // “Hi”, go again, and come back once more. The text typed in between must survive each switch.
  test('“undo” brings back what an edit has taken, after what was typed since', () => {
    const { segment, type, box, state } = listening();
    for (const words of ['buy milk', 'and eggs', 'clear all']) segment(words);
    type('H');
    type('Hi');
    segment('undo');
    expect(box.get()).toBe('Hi buy milk and eggs');
    segment('undo');
    expect(box.get()).toBe('Hi');
    segment('undo');
    expect([box.get(), state().listening]).toEqual(['Hi buy milk and eggs', true]);
  });

  // Typing replaces “eggs” as a whole, so nothing spoken is left in the box. The loop says “undo”
  // twice, because a second one could otherwise reach further back and restore “buy milk”, which
  // was cleared earlier.
  test('“undo” with nothing to take back leaves typed words alone, however often it is said', () => {
    const { segment, type, box } = listening();
    for (const words of ['buy milk', 'clear all', 'eggs']) segment(words);
    type('Dear Ann');
    for (let times = 0; times < 2; times++) {
      segment('undo');
      expect(box.get()).toBe('Dear Ann');
    }
  });

  // The box ends with the same text as before the typing, so the spoken phrases must still be
  // known one by one: “undo” takes “and eggs” alone, and “clear all” can then take “buy milk”.
  test('a letter that was typed and taken away again changes nothing for the next edit', () => {
    const { segment, type, box } = listening();
    for (const words of ['buy milk', 'and eggs']) segment(words);
    type('Xbuy milk and eggs');
    type('buy milk and eggs');
    segment('undo');
    expect(box.get()).toBe('buy milk');
    segment('clear all');
    expect(box.get()).toBe('');
  });

  test('“undo” brings back what “clear” has taken, also after the microphone was closed, until the user types', () => {
    const { segment, box, controller } = listening();
    segment('Dear Ann,');
    segment('clear');
    expect(box.get()).toBe('');
    controller.stop();
    controller.listen();
    segment('undo');
    expect(box.get()).toBe('Dear Ann,');
    segment('clear');
    box.set('Dear Bob,');
    // The box is empty again, just as it was after “clear”. The content alone therefore cannot
    // tell whether “undo” may bring the words back; the typing in between has to be remembered.
    box.set('');
    segment('undo');
    expect(box.get()).toBe('');
  });

  // The noise comes with 1 s left. Five seconds later no countdown is running and nothing is sent,
  // but within another 4 s the message goes out: the countdown was put off and not cancelled.
  test('speech without words only delays the countdown', async () => {
    const { segment, speech, sent, state } = listening();
    segment('hello');
    await wait(2_000);
    speech();
    await wait(5_000);
    expect([sent, state().sendIn]).toEqual([[], 0]);
    await wait(4_000);
    expect(sent).toEqual(['hello']);
  });

  // Positions 6 to 11 cover “world”. The mocked selection never moves, so “friend” can land behind
  // “there” only if later words follow the earlier ones instead of replacing the selection again.
  test('words replace the selection, and later ones follow them', () => {
    const caret = { selection: () => ({ start: 6, end: 11 }) };
    const { partial, segment, shown } = listening({ text: 'hello world, bye', deps: { caret } });
    partial('the');
    expect(shown()).toBe('hello the, bye');
    segment('there');
    segment('friend');
    expect(shown()).toBe('hello there friend, bye');
  });

  // A quick reply needs more than its bare number: “reply two” and “R2” pick the second offer,
  // while “two” is sent as an ordinary message. A picked reply goes through `chips.send` and
  // leaves both `sent` and the box empty.
  test.each([
    ['reply two', 'Not now'],
    ['R2', 'Not now'],
    ['two', null],
  ])('“%s” picks the quick reply %s', async (words, chip) => {
    const chips = { offered: () => ['Sounds good', 'Not now'], send: vi.fn() };
    const { segment, state, sent, box } = listening({ chips });
    segment(words);
    expect(state().sendsChip).toBe(chip);
    await wait(3_000);
    expect([chips.send.mock.calls, sent, box.get()]).toEqual(chip ? [[[chip]], [], ''] : [[], [words], '']);
  });

  // The offers change 1 s into the countdown, so the choice has to be checked again when it ends.
  // “Not now” is then kept as text, and one spoken line tells the user, who started by a launch
  // and may not see the screen.
  test('a quick reply that goes away in the countdown is not sent, and who doesn’t look hears that its words wait', async () => {
    const chips = (...offered: string[]) => ({ offered: () => offered, send: vi.fn() });
    const { controller, hear, change, sent, box, deps } = testDictation({ chips: chips('Sounds good', 'Not now') });
    controller.listenOnLaunch(true);
    await hear('reply two');
    await wait(1_000);
    change({ chips: chips('Run it') });
    await wait(10_000);
    expect([box.get(), sent, vi.mocked(deps.say).mock.calls.length]).toEqual(['Not now', [], 1]);
  });

  // `shown` is what the user sees, including words still on their way; `box` holds the settled
  // text alone. That is why `type` passes the full visible text, while the box reads “Please  now”
  // with two spaces, one from each side of the gap. The next partial fills that gap, although its
  // length has changed and text was typed before it.
  test('what is typed while words are on their way stays, and the words take the place that they had', () => {
    const { partial, segment, shown, type, box } = listening();
    partial('run the');
    type('run the now');
    type('Please run the now');
    expect(box.get()).toBe('Please  now');
    partial('run the tests');
    expect(shown()).toBe('Please run the tests now');
    segment('run the tests');
    expect(box.get()).toBe('Please run the tests now');
  });

  // `runSongCommand` returning true claims the words. The partial “keep” was already on its way
  // into the box, so it has to be withdrawn as well.
  test('a song command types nothing', () => {
    const { partial, segment, box, state } = listening({ deps: { runSongCommand: () => true } });
    partial('keep');
    segment('keep playing');
    expect([box.get(), state().listening]).toEqual(['', false]);
  });

  // The rows are different ways for a result to report a failure, one of them without any text,
  // where the last partial is what remains. “Stop the” begins like a command on purpose: a
  // sentence that was cut off must be kept as text and not obeyed.
  test.each([
    { text: '', error: 'error_2' },
    { text: 'Stop the', error: 'error_2' },
    { text: 'Stop the', brokeOff: true },
  ])('half a sentence is kept and not sent when the recogniser fails with %j', async (result) => {
    const { partial, hear, box, sent, deps } = listening();
    partial('Stop the');
    await hear(result);
    await wait(10_000);
    expect([box.get(), sent]).toEqual(['Stop the', []]);
    expect(deps.noteHearing).toHaveBeenLastCalledWith('cut');
  });
});

describe('recorded dictation', () => {
  // Each recording that the microphone makes takes the next transcript. An empty string stands for
  // a sound without words, whereas running out of transcripts plays a server that fails to write
  // anything down. The tests below rely on this difference.
  const recording = (...transcripts: string[]) => listening({ mode: 'transcribe', transcripts });

  // The “…” holds the place of the words until the transcript arrives. The countdown starts from
  // the words and not from the end of speech, hence the longer wait before the message is gone.
  test('shows “…” while it waits for the words, then sends them and closes the microphone', async () => {
    const { mic, shown, sent } = recording('hello');
    await mic.speak(500);
    await wait(1_000);
    expect(shown()).toBe('…');
    await wait(3_500);
    expect([sent, mic.isOpen]).toEqual([['hello'], false]);
  });

  // The second sentence starts 1 s after the first and lasts 5 s, longer than a countdown. After
  // 25 s of quiet the microphone is still open and `closingIn` counts down to its closing, with
  // both sentences unsent.
  test('the first sentence does not send itself while the second is being spoken', async () => {
    const { mic, box, sent, state } = recording('One.', 'Two.');
    await mic.speak(500);
    await wait(1_000);
    await mic.speak(5_000);
    await wait(25_000);
    expect([sent, box.get(), state().closingIn]).toEqual([[], 'One. Two.', 6]);
  });

  // “Wait a moment.” is spoken before the first transcript could start a countdown. It is
  // therefore no answer to one, and joins the first sentence as text.
  test('a sentence that follows at once answers no countdown, as none has begun', async () => {
    const { mic, box, sent } = recording('I’m at the door.', 'Wait a moment.');
    await mic.speak(500);
    await wait(1_000);
    await mic.speak(1_000);
    await wait(10_000);
    expect([sent, box.get()]).toEqual([[], 'I’m at the door. Wait a moment.']);
  });

  // A minute covers the closing for quiet too, so this also shows that closing the microphone does
  // not send what is in the box.
  test('two sentences never send themselves, however long it is quiet', async () => {
    const { mic, box, sent, state } = recording('One.', 'Two.');
    await mic.speak(500);
    await wait(1_000);
    await mic.speak(500);
    await wait(60_000);
    expect([sent, box.get(), state()]).toMatchObject([[], 'One. Two.', { listening: false, sendIn: 0 }]);
  });

  // The second transcript is empty. The cough sets `sendIn` to 0 at once, before it is known to
  // hold no words; after that a full countdown runs again, which has 1 s left 4.4 s later.
  test('a cough starts the countdown again', async () => {
    const { mic, sent, state } = recording('One.', '');
    await mic.speak(500);
    await wait(2_000);
    await mic.speak(100);
    expect(state().sendIn).toBe(0);
    await wait(4_400);
    expect([state().sendIn, sent]).toEqual([1, []]);
    await wait(1_000);
    expect(sent).toEqual(['One.']);
  });

  // At 950 ms the first transcript is still on its way, so the words arrive while the next
  // recording is running. They must wait for that recording to turn out empty before they count
  // down.
  test('a cough before the words have come only delays their countdown', async () => {
    const { mic, sent, state } = recording('One.', '');
    await mic.speak(500);
    await wait(950);
    await mic.speak(1_000);
    expect(state().sendIn).toBe(0);
    await wait(4_600);
    expect(sent).toEqual(['One.']);
  });

  // One transcript for two recordings, so the second request fails. What the user said there is
  // unknown and may have changed the first sentence, so the box is kept for them to decide.
  test('a second sentence that the server fails to write down keeps the first one from being sent', async () => {
    const { mic, box, sent, deps } = recording('One.');
    await mic.speak(500);
    await wait(2_000);
    await mic.speak(500);
    await wait(60_000);
    expect([box.get(), sent]).toEqual(['One.', []]);
    expect(deps.noteHearing).toHaveBeenLastCalledWith('notWritten');
  });

  // The typed text includes the “…”, as the user sees it on the screen. Sending by hand leaves the
  // placeholder out and keeps it in the box, where “Buy milk.” takes its place later, without a
  // second message.
  test('a message that is sent by hand leaves out what is still being written down', async () => {
    const { mic, box, sent, type, press, shown, controller } = recording('Buy milk.');
    await mic.speak(500);
    await wait(1_000);
    type('… and eggs');
    press();
    controller.sendNow();
    expect([sent, shown()]).toEqual([[' and eggs'], '…']);
    await wait(10_000);
    expect([sent.length, box.get()]).toEqual([1, 'Buy milk.']);
  });

  // “send it” ends the message, but a second recording is made soon after. Its words belong to no
  // message yet, so they stay in the box, and the microphone closes after the quiet.
  test('what is said after “send it” waits in the box', async () => {
    const { mic, box, sent } = recording('Buy milk, send it.', 'Call Bob too.');
    await mic.speak(500);
    await wait(1_000);
    await mic.speak(400);
    await wait(40_000);
    expect([sent, box.get(), mic.isOpen]).toEqual([['Buy milk'], 'Call Bob too.', false]);
  });

  // The first transcript is still pending when the second recording is made. Results must be put
  // in the order of speaking, whichever request is answered first. The stop before also keeps both
  // from being sent.
  test('the microphone opens again while words are written down, which still come first', async () => {
    const { mic, controller, state, box, sent } = recording('One.', 'Two.');
    await mic.speak(500);
    controller.stop();
    expect(state().listening).toBe(false);
    controller.listen();
    await mic.speak(100);
    expect([state().listening, mic.isOpen]).toEqual([true, true]);
    await wait(5_000);
    expect([box.get(), sent]).toEqual(['One. Two.', []]);
  });

  // The server takes 60 s, longer than the quiet that closes the microphone. The failure then
  // arrives with nobody dictating any more, and `listens` staying empty shows that the recogniser
  // is not started, unlike in the test of the takeover below.
  test('a microphone that quiet has closed stays closed when the server writes nothing down', async () => {
    const transcribing = listening({ mode: 'transcribe', answersAfterMs: 60_000 });
    await transcribing.mic.speak(500);
    await wait(200_000);
    expect([transcribing.state().listening, transcribing.listens]).toEqual([false, []]);
    expect(transcribing.deps.noteHearing).toHaveBeenCalledWith('notWritten');
  });

  // The transcript repeats the start of a reply that `readAloudSince` reports, so it is the device
  // hearing itself. It must be dropped before it reaches the box, or it would count down and be
  // sent.
  test('a reply that is read aloud is no message', async () => {
    const readAloudSince = () => ['The deploy is finished now.'];
    const transcripts = ['the deploy is finished'];
    const { mic, box, sent } = listening({ mode: 'transcribe', transcripts, deps: { readAloudSince } });
    await mic.speak(500);
    await wait(10_000);
    expect([box.get(), sent]).toEqual(['', []]);
  });

  // `takeAway` closes the microphone from outside, and the state must follow at once. What was
  // recorded so far is still written down, but it may be half a sentence, so it is noted as `cut`
  // and not sent.
  test('a phone call in mid-sentence closes the microphone, and leaves the words in the box', async () => {
    const { mic, box, sent, state, deps } = recording('half a');
    await mic.speak(500);
    mic.takeAway();
    expect(state().listening).toBe(false);
    await wait(10_000);
    expect([box.get(), sent]).toEqual(['half a', []]);
    expect(deps.noteHearing).toHaveBeenLastCalledWith('cut');
  });

  test('a stop in mid-sentence puts the words into the box, unsent', async () => {
    const { mic, box, sent, state, controller } = recording('half a');
    await mic.speak(500);
    controller.stop();
    await wait(10_000);
    expect([sent, box.get(), state().listening]).toEqual([[], 'half a', false]);
  });

  // There are no transcripts at all here, so the first request fails. The recording ends and the
  // recogniser starts in its place while the user is still dictating; the words of the failed
  // recording are not made up in the box.
  test('the recogniser takes over when the server writes nothing down', async () => {
    const { mic, box, deps, isRecognising } = recording();
    await mic.speak(500);
    await wait(2_500);
    expect([mic.isOpen, isRecognising(), box.get()]).toEqual([false, true, '']);
    expect(deps.log).toHaveBeenCalledWith(expect.objectContaining({ error: 'record_transcribe' }));
  });

  // `mic.open` has to be replaced before `listen`, so this test does not use the helper. The
  // rejected recording alone is not reported, because the recogniser may still work; the note
  // follows when that fails as well, and exactly once.
  test('says that there is no microphone once the recogniser has found none either', async () => {
    const { mic, controller, hear, deps } = testDictation({ mode: 'transcribe', prompt: '' });
    mic.open = () => Promise.reject(new DOMException('none', 'NotFoundError'));
    controller.listen();
    await wait();
    expect(deps.noteHearing).not.toHaveBeenCalled();
    await hear({ error: 'unavailable' });
    expect(deps.noteHearing).toHaveBeenCalledExactlyOnceWith('noMic');
  });

  // The transcript is pending when the box changes its owner. `keepWords` must receive the id that
  // the box had while the user spoke, “draft”, and not the one it has when the words arrive.
  test.each([
    ['leaving', ({ leave }: Dictation) => leave()],
    ['an edit that takes the box', ({ box }: Dictation) => box.set('At six')],
  ])('%s closes the microphone at once, and keeps words that are still being written down', async (_, act) => {
    const keepWords = vi.fn();
    let id = 'draft';
    const boxId = () => id;
    const dictation = listening({ mode: 'transcribe', transcripts: ['late'], keepWords, boxId });
    const { mic, box, sent, leave } = dictation;
    await mic.speak(500);
    await wait(1_000);
    // Changed before `act`, so that reading the id too late would give “edit” and fail the test.
    id = 'edit';
    act(dictation);
    const text = box.get();
    expect(mic.isOpen).toBe(false);
    await wait(5_000);
    // For the first row this is the second `leave`, so it must be harmless to repeat. Afterwards
    // no timer may be pending, as it would run for a page that is gone.
    leave();
    expect([keepWords.mock.calls, box.get(), sent]).toEqual([[['late', 'draft']], text, []]);
    expect(vi.getTimerCount()).toBe(0);
  });

  // At the press one sentence is in the box and one is still being written down, so `noteUnsent`
  // gets the first alone. After `close(keep)` the box belongs to hands-free: the “…” disappears,
  // and the late sentence goes to the callback instead of the box.
  test('hands-free takes over the box, and the dictated words are remembered as unsent', async () => {
    const keep = vi.fn();
    const transcripts = ['Tell Bob.', 'He is fired.'];
    const noteUnsent = vi.fn();
    const { controller, mic, press, shown } = listening({ mode: 'transcribe', transcripts, noteUnsent });
    await mic.speak(500);
    await wait(2_000);
    await mic.speak(500);
    press();
    expect(noteUnsent).toHaveBeenLastCalledWith(['Tell Bob.']);
    controller.close(keep);
    expect(shown()).toBe('Tell Bob.');
    await wait(5_000);
    expect([shown(), keep.mock.calls]).toEqual(['Tell Bob.', [['He is fired.']]]);
  });
});

describe('a recogniser that stops at each pause', () => {
  // This recogniser ends with its result and has to start again before it can hear the user go on.
  // The countdown waits for that: 3 s from `ready()`, or, if no `ready()` comes, 3 s of waiting
  // plus 3 s of countdown, which makes 6 s.
  test.each([
    ['it is ready again', true, 3_000],
    ['three seconds have passed', false, 6_000],
  ])('counts down once %s', async (_, isReady, ms) => {
    const { hear, ready, sent, isRecognising } = listening();
    await hear('fine comma thanks full stop');
    if (isReady) ready();
    // Stopping 1 ms early and then taking the last one pins the exact moment. The sent text also
    // shows that “comma” and “full stop” have become marks, joined to the word before them.
    await wait(ms - 1);
    expect(sent).toEqual([]);
    await wait(1);
    expect([sent, isRecognising()]).toEqual([['fine, thanks.'], false]);
  });

  // The first phrase taken from the reply is dropped and noted as `echo`. The later, shorter “is
  // finished now” is kept as the user's words, although the reply contains it too, so a match with
  // the reply is not enough by itself.
  test('ignores the reply that is read aloud, and closes after 30 s of quiet', async () => {
    const { hear, box, sent, state, deps } = listening({
      deps: { readAloudSince: () => ['The deploy is finished now.'] },
    });
    await hear('one');
    await hear('two');
    await hear('the deploy is finished');
    expect(deps.noteHearing).toHaveBeenLastCalledWith('echo');
    await wait(250);
    await hear('is finished now');
    expect(deps.noteHearing).toHaveBeenLastCalledWith('unsent');
    await wait(30_000);
    await hear('');
    await wait(10_000);
    expect([box.get(), sent, state()]).toMatchObject(['one two is finished now', [], { listening: false, sendIn: 0 }]);
  });

  // With nothing dictated yet, these words have nothing to act on. They must still be taken as
  // commands, or “cancel” itself would be counted down and sent.
  test.each(['cancel', 'stop', 'never mind', 'send'])('obeys “%s” as the first words', async (command) => {
    const { hear, box, sent } = listening();
    await hear(command);
    await wait(10_000);
    expect([box.get(), sent]).toEqual(['', []]);
  });

  test('closes after 30 s of quiet, also once the user has typed, and then sends nothing', async () => {
    const { hear, ready, box, sent, state } = listening();
    await hear('Buy milk');
    ready();
    box.set('Buy milk and eggs');
    // Six passes of 5 s make 30 s of quiet. Each empty result ends the recogniser and has it start
    // again, so the quiet has to be added up over these restarts instead of being measured anew
    // from each one.
    for (let pass = 0; pass < 6; pass++) {
      await wait(5_000);
      await hear('');
    }
    await wait(10_000);
    expect([state().listening, box.get(), sent]).toEqual([false, 'Buy milk and eggs', []]);
  });

  // Someone starts to speak with 0.5 s left, which holds the message back while the result is
  // open. Both results then end the countdown for good, and the words stay in the box in either
  // case.
  test.each<[string, { text?: string; error?: string }]>([
    ['the user says “cancel”', { text: 'cancel' }],
    ['the recogniser fails', { error: 'network' }],
  ])('sends nothing while somebody speaks, nor after %s', async (_, result) => {
    const { hear, ready, speech, box, sent } = listening();
    await hear('Buy milk');
    ready();
    await wait(2_500);
    speech();
    await wait(3_000);
    await hear(result);
    await wait(10_000);
    expect([box.get(), sent]).toEqual(['Buy milk', []]);
  });

  // `hold()` comes between the result and `ready()`, before the countdown has started. The
  // `ready()` that would normally start it must respect the hold.
  test('a countdown that the user held does not start again', async () => {
    const { hear, ready, controller, sent } = listening();
    await hear('one');
    controller.hold();
    ready();
    await wait(10_000);
    expect(sent).toEqual([]);
  });

  // Of these errors only `network` ends with text in the box, so another way of hearing the user
  // takes over there. After `replaced` and `cancelled` nothing takes over and the box stays empty.
  test.each([
    ['network', 'from the dialog'],
    ['replaced', ''],
    ['cancelled', ''],
  ])('after the error “%s” the box holds “%s”', async (error, text) => {
    const { hear, box } = listening();
    await hear({ error });
    expect(box.get()).toBe(text);
  });
});

// Each row is an order of events, played by name from the map below, so a step must match one of
// its keys: an unknown name is skipped silently. In the second row the final words arrive first,
// and the box has to be emptied afterwards when the permission request becomes known.
test.each([
  ['that came before it', ['asks', 'partial', 'answered', 'segment']],
  ['of which the page learns only afterwards', ['partial', 'segment', 'asks']],
])('a yes to a permission %s is no text, and the user is told to tap', async (_, steps) => {
  const { controller, partial, segment, box, sent, deps } = listening();
  const options = { send: () => void sent.push(box.get()), prompt: '', server: '' };
  const does: Record<string, () => void> = {
    asks: () => controller.setOptions({ ...options, asks: { kind: 'permission', key: 'k', questions: [] } }),
    // The same options without `asks`, which is how the page reports that the question is gone.
    answered: () => controller.setOptions(options),
    partial: () => partial('Yes'),
    segment: () => segment('Yes.'),
  };
  for (const step of steps) does[step]?.();
  await wait(5_000);
  expect([box.get(), sent]).toEqual(['', []]);
  expect(deps.noteHearing).toHaveBeenCalledWith('permission');
});

describe('started by a launch', () => {
  test('words join nothing that another device has written', async () => {
    // `boxId` returns this variable, so it says whose draft the box shows. `makeRoom` switches to
    // an own, empty draft; it can refer to `dictation`, declared below it, because it runs only
    // after that is set. The second message shows that the own draft is then used again without
    // joining the first.
    let id = 'theirs';
    const makeRoom = () => {
      id = 'own';
      dictation.box.set('');
    };
    const dictation = testDictation({ text: 'Dear boss, I quit', boxId: () => id, makeRoom });
    for (const said of ['Buy milk.', 'Buy bread.']) {
      dictation.controller.listenOnLaunch(true);
      await dictation.hear(said);
      await wait(3_000);
    }
    expect(dictation.sent).toEqual(['Buy milk.', 'Buy bread.']);
  });

  // With `false`, the words are not sent by themselves after the press: `sendIn` stays 0 and they
  // wait as an offer. It still stands 1 ms before the 8 s are over, and `take()` returns the words
  // and ends it.
  test('offers to hand the words over for 8 s', async () => {
    const { controller, hear, press, state } = testDictation();
    controller.listenOnLaunch(false);
    await hear('set a timer');
    press();
    await wait(7_999);
    expect(state()).toMatchObject({ offer: true, sendIn: 0, listening: false });
    expect([controller.take(), state().offer]).toEqual(['set a timer', false]);
  });

  // The two rows reach the spoken line differently. “Buy milk.” is sent and its failure is
  // reported by the test, whereas “Yes.” to a permission is not sent at all, so the controller
  // speaks up by itself.
  test.each<[string, Parameters<typeof testDictation>[0], string, TextKey]>([
    ['that could not be sent', {}, 'Buy milk.', 'thread.notSent'],
    [
      'that would grant a permission',
      { asks: { kind: 'permission', key: 'k', questions: [] } },
      'Yes.',
      'composer.handsFree.permission',
    ],
  ])('whoever doesn’t look hears of a message %s, until they touch the page', async (_, setup, said, text) => {
    const { controller, hear, press, sent, deps } = testDictation(setup);
    controller.listenOnLaunch(true);
    await hear(said);
    await wait(12_000);
    if (sent.length) controller.sendFailed('thread.notSent');
    expect(deps.say).toHaveBeenCalledExactlyOnceWith(translate(text), '', { session: 's1' });
    // A touch shows that the user is now at the screen. The second failure is therefore not
    // spoken, and the count stays at one.
    press();
    controller.sendFailed('thread.notSent');
    expect(deps.say).toHaveBeenCalledOnce();
  });

  // Three states of the box at launch: `spoken` is entirely unsent speech, `inPart` is typed text
  // with a spoken end, and `typed` has no spoken part. `afterLine` adds the line that the user
  // last heard for this session, which decides what a short “Send it.” refers to.
  const spoken = { text: 'Buy bread.', unsent: () => ['Buy bread.'] };
  const inPart = { text: 'Dear Ann, buy bread.', unsent: () => ['buy bread.'] };
  const typed = { text: 'Dear Ann,' };
  const afterLine = (line: string) => ({ deps: { lastHeard: () => ({ session: 's1', line }) } });
  const unsent = afterLine('Not sent.');

  // The last column names only what differs from an empty box with nothing sent or laid aside.
  // “Send it.” sends waiting spoken words, but for partly typed text it does so only after “Not
  // sent.”; without that line it is a message itself and the old text is laid aside. “Delete
  // everything.” follows the same rule: a message at first, an order to drop the text after “Not
  // sent.”.
  test.each([
    ['spoken words', 'Buy milk.', spoken, { sent: ['Buy milk.'], aside: ['Buy bread.'] }],
    ['spoken words', 'Delete everything.', spoken, { sent: ['Delete everything.'], aside: ['Buy bread.'] }],
    ['spoken words', 'Send it.', spoken, { sent: ['Buy bread.'] }],
    ['spoken words', 'Cancel.', spoken, { left: 'Buy bread.' }],
    ['partly typed words', 'Send it.', inPart, { sent: ['Send it.'], aside: [inPart.text] }],
    ['typed words', 'The second one.', typed, { sent: ['The second one.'], aside: ['Dear Ann,'] }],
    ['unsent words', 'And milk.', { ...spoken, ...unsent }, { sent: ['And milk.'], aside: ['Buy bread.'] }],
    ['unsent words', 'Delete everything.', { ...spoken, ...unsent }, {}],
    ['unsent, partly typed words', 'Send it.', { ...inPart, ...unsent }, { sent: [inPart.text] }],
    ['typed words after “Not sent.”', 'Send it.', { ...typed, ...unsent }, { aside: ['Dear Ann,'] }],
    ['words that need a tap', 'Cancel.', { ...spoken, ...afterLine('That needs a tap.') }, {}],
  ])('who doesn’t look has %s in the box, and says “%s”', async (_, said, setup, expected) => {
    const { controller, hear, box, sent, aside } = testDictation(setup);
    controller.listenOnLaunch(true);
    // The launch by itself moves nothing. What happens to the old text depends on the words that
    // follow, so it must still be in the box here.
    expect(aside).toEqual([]);
    await hear(said);
    await wait(3_000);
    expect({ left: box.get(), sent, aside }).toEqual({ left: '', sent: [], aside: [], ...expected });
  });

  // The second press comes 1 s into the countdown and ends it. Words that follow are added or
  // obeyed, but nothing is sent. If text is left in the box, the user is told once; after
  // “Cancel.” there is nothing to tell, and `Number(isTold)` turns this into 1 or 0 calls.
  test.each([
    ['', 'Buy milk.', true],
    ['And bread.', 'Buy milk. And bread.', true],
    ['No.', 'Buy milk.', true],
    ['Cancel.', '', false],
    ['No, cancel.', '', false],
  ])('a second press stops the countdown; “%s” then leaves “%s”, and the user hears so', async (said, left, isTold) => {
    const { controller, hear, box, sent, aside, deps } = testDictation();
    controller.listenOnLaunch(true);
    await hear('Buy milk.');
    await wait(1_000);
    controller.listenOnLaunch(true);
    await hear(said);
    await wait(10_000);
    expect([box.get(), sent, aside]).toEqual([left, [], []]);
    expect(deps.say).toHaveBeenCalledTimes(Number(isTold));
  });

  // No time passes after the last words, so the line must be spoken at once when they are heard,
  // and not after some timeout.
  test.each([
    ['Stop.', 'Buy milk.', 1],
    ['Undo.', '', 0],
  ])('a second press, and “%s”: what waits is told of', async (said, left, times) => {
    const { controller, hear, box, deps } = testDictation();
    controller.listenOnLaunch(true);
    await hear('Buy milk.');
    controller.listenOnLaunch(true);
    await hear(said);
    expect([box.get(), vi.mocked(deps.say).mock.calls.length]).toEqual([left, times]);
  });

  // A chat without a session has no earlier message that “Send it.” could mean, and starting an
  // agent with these words would make no sense.
  test('a new agent is not told to “Send it.”', async () => {
    const { controller, hear, sent } = testDictation({ session: undefined });
    controller.listenOnLaunch(true);
    await hear('Send it.');
    await wait(5_000);
    expect(sent).toEqual([]);
  });

  // The last line heard belongs to session `s0`, while this dictation has no session. “Cancel.”
  // therefore lays aside the unsent text of `s0`, by its id, and “Send it.” is answered with a
  // spoken line instead of becoming the first message. “Buy bread.” is an ordinary message and
  // starts the chat.
  test.each([
    ['Cancel.', [['s0']], 0, []],
    ['Delete everything.', [['s0']], 0, []],
    ['Send it.', [], 1, []],
    ['No.', [], 0, []],
    ['Buy bread.', [], 0, ['Buy bread.']],
  ])(
    'in a new chat, “%s” after “Not sent.” of a thread starts nothing that isn’t meant',
    async (said, dropped, times, expected) => {
      const deps = { lastHeard: () => ({ session: 's0', line: 'Not sent.' }) };
      const { controller, hear, sent, deps: used } = testDictation({ session: undefined, deps });
      controller.listenOnLaunch(true);
      await hear(said);
      await wait(5_000);
      expect([vi.mocked(used.layAsideUnsent).mock.calls, vi.mocked(used.say).mock.calls.length, sent]).toEqual([
        dropped,
        times,
        expected,
      ]);
    },
  );

  test.each([
    ['Cancel.', []],
    ['Delete everything.', []],
    ['Schick es ab.', ['Buy milk.']],
  ])('in a new chat, a press stops a message, and the next one asks for “%s”', async (said, expected) => {
    // Links the two mocks: what `say` speaks is what `lastHeard` returns at the next press. A new
    // chat has no session, so the id falls back to an empty string, and the controller must still
    // recognise the line as its own.
    let heard: ReturnType<DictationDeps['lastHeard']>;
    const deps: Partial<DictationDeps> = {
      lastHeard: () => heard,
      async say(line, _server, { session = '' } = {}) {
        heard = { session, line };
      },
    };
    const { controller, hear, box, sent, aside } = testDictation({ session: undefined, deps });
    // No time passes between the rounds, so each press comes before the countdown of the last
    // words is over. “No.” thus stops “Buy milk.”, the user hears that it waits, and the third
    // phrase answers that line.
    for (const words of ['Buy milk.', 'No.', said]) {
      controller.listenOnLaunch(true);
      await hear(words);
    }
    await wait(5_000);
    expect([box.get(), aside, sent]).toEqual(['', [], expected]);
  });

  // The check comes back unsure about the words. Such a message needs the user's decision, so
  // leaving must not send it.
  const doubts = { checkWords: true, deps: { voiceCheck: async () => ({ sure: false, gist: 'Milk?', spoken: true }) } };
  // The second row's check never resolves, which keeps the message in the state of being checked.
  // A check that is still running does not hold the message back, while a doubt or a lost photo
  // does.
  test.each<[string, Parameters<typeof testDictation>[0], string[]]>([
    ['counts down', {}, ['Buy milk.']],
    ['is being checked', { checkWords: true, deps: { voiceCheck: () => new Promise(() => {}) } }, ['Buy milk.']],
    ['is in doubt', doubts, []],
    ['has lost its photo', { isFileLost: true }, []],
  ])(
    'as the user turns to the next agent, a message that %s leaves at once, unless something keeps it',
    async (_, setup, expected) => {
      const { controller, hear, loseMic, leave, sent } = testDictation(setup);
      controller.listenOnLaunch(true);
      await hear('Buy milk.');
      // 100 ms is far less than the 3 s countdown, so whatever is in `sent` below was sent by the
      // leaving itself.
      await wait(100);
      loseMic();
      leave();
      expect(sent).toEqual(expected);
    },
  );

  // The difference from the test above is that the microphone is not taken away before `leave()`.
  // The message then stays in the box instead of being sent, and the user is told once, whether or
  // not a second press had already stopped the countdown.
  test.each([false, true])(
    'as the page goes, the user hears that their message waits: stopped before %j',
    async (isStopped) => {
      const { controller, hear, leave, box, sent, deps } = testDictation();
      controller.listenOnLaunch(true);
      await hear('Buy milk.');
      if (isStopped) controller.listenOnLaunch(true);
      leave();
      await wait(10_000);
      expect([box.get(), sent]).toEqual(['Buy milk.', []]);
      expect(deps.say).toHaveBeenCalledExactlyOnceWith(translate('thread.notSent'), '', { session: 's1' });
    },
  );

  // The dark screen would allow a spoken line here. But the dictated sentences were removed from
  // the box before the end, and what waits at the leaving was typed, so there is no spoken message
  // to report.
  test('as the page goes, nothing is said of what was only typed after a message', async () => {
    const { controller, segment, hear, box, type, leave, deps } = testDictation({
      deps: { isScreenDark: async () => true },
    });
    controller.listen();
    for (const words of ['Buy milk.', 'Buy bread.']) segment(words);
    box.set('');
    await hear({ stats: { segmented: true } });
    type('Dear Ann,');
    leave();
    await wait();
    expect(deps.say).not.toHaveBeenCalled();
  });

  // A partial is all there is when the microphone is lost. It moves into the box as it stands, and
  // as it may be incomplete, it is reported and not sent like a finished message would be.
  test('half a sentence that the next agent cuts off waits, and the user hears so', async () => {
    const { controller, partial, loseMic, box, deps } = testDictation();
    controller.listenOnLaunch(true);
    partial('Buy');
    loseMic();
    expect([box.get(), vi.mocked(deps.say).mock.calls.length]).toEqual(['Buy', 1]);
  });

  test.each([false, true])(
    'the next question of a set is said before it is listened for: silent %j',
    async (speechOff) => {
      const { question, form } = openQuestion();
      // Answering a part calls `form.pick`, so the number of calls serves as the index of the next
      // question: 0 before the answer, 1 after it.
      Object.assign(form, { nextPart: () => form.pick.mock.calls.length });
      const [first] = question.questions;
      const asks = {
        ...question,
        questions: [first, { ...first, question: 'Which size?' }] as typeof question.questions,
      };
      // Speaking takes 4 s on the fake clock. Listening must wait for this promise, or the
      // microphone would hear the question.
      const deps = { say: vi.fn(() => sleep(4_000)) };
      const { controller, hear, state } = testDictation({ asks, speechOff, deps });
      controller.listenOnLaunch(true);
      await hear('The second one.');
      // The countdown of the answer takes these 3 s. The second question is then being spoken
      // until about 7 s, so listening is off now and on after the next 4 s. With speech off
      // nothing is said, and the microphone stays closed.
      await wait(3_000);
      expect(state().listening).toBe(false);
      await wait(4_000);
      expect(deps.say.mock.calls).toEqual(
        speechOff ? [] : [[expect.stringContaining('Which size?'), '', expect.objectContaining({ session: 's1' })]],
      );
      expect(state().listening).toBe(!speechOff);
    },
  );

  // Here the failed text is back in the box and `unsent` marks it as spoken, so the answer to “Not
  // sent.” acts on it directly. The phrase itself must not be added: `sent` holds the old message
  // alone.
  test.each([
    ['Send it.', '', ['Delete the old tables.']],
    ['Yes, send it.', '', ['Delete the old tables.']],
    ['Envíalo.', '', ['Delete the old tables.']],
    ['No.', 'Delete the old tables.', []],
    ['Cancel.', '', []],
  ])('after “Not sent.”, “%s” leaves “%s”', async (said, left, expected) => {
    const { controller, hear, box, sent } = testDictation({
      text: 'Delete the old tables.',
      unsent: () => ['Delete the old tables.'],
      deps: { lastHeard: () => ({ session: 's1', line: 'Not sent.' }) },
    });
    controller.listenOnLaunch(true);
    await hear(said);
    await wait(5_000);
    expect([box.get(), sent]).toEqual([left, expected]);
  });

  test.each([
    ['Yes, send it.', 'Not sent.', ['Delete the old tables.'], ''],
    ['Noch einmal.', 'Not sent.', ['Delete the old tables.'], ''],
    ['Cancel.', 'Not sent.', [], ''],
    ['Delete everything.', 'Not sent.', [], ''],
    ['Delete old log files.', 'Not sent.', ['Delete old log files.'], 'beside it'],
    ['Send it.', 'That needs a tap.', ['Send it.'], 'beside it'],
    ['Cancel.', 'That needs a tap.', [], 'beside it'],
  ])('“%s” after “%s”: what becomes of a message that has failed', async (said, line, expected, left) => {
    // Stands for a message that has failed and is kept outside the box. `takeUpUnsent` moves it
    // into the box and empties this variable, so the last column shows whether the words were
    // taken to mean that message.
    let failed = 'beside it';
    const { controller, hear, box, sent } = testDictation({
      takeUpUnsent() {
        box.set('Delete the old tables.');
        failed = '';
      },
      // Reads the box at each call, as the text gets there only when the message is taken up.
      // `filter(Boolean)` turns an empty box into an empty list instead of a phrase without
      // letters.
      unsent: () => [box.get()].filter(Boolean),
      deps: { lastHeard: () => ({ session: 's1', line }) },
    });
    controller.listenOnLaunch(true);
    await hear(said);
    await wait(3_000);
    expect([box.get(), sent, failed]).toEqual(['', expected, left]);
  });

  // A failed answer is remembered apart from messages. “No.” does not discard it, the first “Send
  // it.” gives it again, and the next one finds nothing left and is told so. The final round
  // repeats this after the user has heard that very line; “Send it.” must not become an answer
  // then either.
  test('an answer that has failed can still be given after “No.”, and “Send it.” itself never is one', async () => {
    const { question, form } = openQuestion();
    const lastHeard = vi.fn<DictationDeps['lastHeard']>();
    const { controller, hear, sent, deps } = testDictation({ asks: question, deps: { lastHeard } });
    const say = async (words: string) => {
      controller.listenOnLaunch(true);
      await hear(words);
      await wait(3_000);
    };
    await say('The old ones, please.');
    await controller.sendFailed('thread.notSent', true);
    // Opens the question anew after the failure. The first form recorded the failed attempt, and
    // this one records what is given afterwards, so the comparison at the end can expect one
    // answer in each.
    const again = openQuestion().form;
    lastHeard.mockReturnValue({ session: 's1', line: 'Not sent.' });
    for (const words of ['No.', 'Send it.', 'Send it.']) await say(words);
    expect(deps.say).toHaveBeenLastCalledWith(translate('composer.noTextYet'), '', expect.anything());
    lastHeard.mockReturnValue({ session: 's1', line: translate('composer.noTextYet') });
    await say('Send it.');
    const given = [form, again].map(({ own }) => own.mock.calls.map(([, words]) => words));
    expect([given, sent]).toEqual([[['The old ones, please.'], ['The old ones, please.']], []]);
  });

  // Uses two dictations one after the other. The first has left before its answer fails, so the
  // answer has to outlive it. The second hears “Send it.” before it knows of any question, and
  // must hold the words until `setOptions` brings one. The new `form` shows that the answer was
  // given once more, and not as a message.
  test('an answer that has failed is given again, also on a new page that learns of the question only afterwards', async () => {
    const { question } = openQuestion();
    const lastHeard = vi.fn<DictationDeps['lastHeard']>();
    const before = testDictation({ asks: question, deps: { lastHeard } });
    before.controller.listenOnLaunch(true);
    await before.hear('The old ones, please.');
    await wait(3_000);
    before.leave();
    await before.controller.sendFailed('thread.notSent', true);
    lastHeard.mockReturnValue({ session: 's1', line: 'Couldn’t use the microphone.' });
    const { form } = openQuestion();
    const { controller, hear, sent } = testDictation({ deps: { lastHeard } });
    controller.listenOnLaunch(true, Date.now());
    await hear('Send it.');
    controller.setOptions({ send() {}, prompt: '', server: '', session: 's1', asks: question });
    await wait(3_000);
    expect(form.own).toHaveBeenCalledExactlyOnceWith(0, 'The old ones, please.', true);
    expect(sent).toEqual([]);
  });

  // `secondsAgo` is relative to the moment after the words were heard: 5 puts the question before
  // the press, -1 puts it after. The expected pair holds the calls of `pick`, for an offered
  // option, and of `own`, for free words.
  test.each([
    ['The second one.', 'asked before the press', 5, [[[0, [2]]], []]],
    ['The old ones, please.', 'asked before the press', 5, [[], [[0, 'The old ones, please.', true]]]],
    ['Blue.', 'asked after the press', -1, [[], []]],
  ])(
    '“%s” answers a question %s, though the page learns of it only afterwards',
    async (said, _, secondsAgo, answers) => {
      const { question, form } = openQuestion();
      const { controller, hear, box, sent } = testDictation();
      controller.listenOnLaunch(true);
      await hear(said);
      // `asked_at` is in seconds while `Date.now()` is in milliseconds, hence the division.
      const asks = { ...question, asked_at: Date.now() / 1_000 - secondsAgo };
      controller.setOptions({ send: () => void sent.push(box.get()), prompt: '', server: '', asks });
      await wait(3_000);
      expect([form.pick.mock.calls, form.own.mock.calls]).toEqual(answers);
      expect(sent).toEqual(secondsAgo > 0 ? [] : [said]);
      // This `send` records the text without emptying the box, so a message that was sent is still
      // there. Words used as an answer must have been taken out by the controller.
      expect(box.get()).toBe(secondsAgo > 0 ? '' : said);
    },
  );

  // “Send it.” would be an easy yes to a permission. It is dropped, as neither text nor message,
  // and the user hears what is needed instead.
  test('“Send it.” grants no permission', async () => {
    const { controller, hear, box, sent, deps } = testDictation({
      asks: { kind: 'permission', key: 'k', questions: [] },
    });
    controller.listenOnLaunch(true);
    await hear('Send it.');
    await wait(5_000);
    expect([box.get(), sent]).toEqual(['', []]);
    expect(deps.say).toHaveBeenCalledExactlyOnceWith(translate('composer.handsFree.permission'), '', expect.anything());
  });

  // In the second case the request becomes known while the words are already counting down, so it
  // has to be checked again before sending. Unlike a bare “Yes.”, this sentence is kept in the
  // box.
  test.each([true, false])(
    'words that a permission may be granted with wait for “send it”: known before %j',
    async (isKnown) => {
      const asks = { kind: 'permission', key: 'k', questions: [] };
      const { controller, hear, box, sent, deps } = testDictation({ asks: isKnown ? asks : null });
      controller.listenOnLaunch(true);
      await hear('Ja, mach das.');
      controller.setOptions({ send() {}, prompt: '', server: '', asks });
      await wait(5_000);
      expect([box.get(), sent]).toEqual(['Ja, mach das.', []]);
      expect(deps.say).toHaveBeenCalledExactlyOnceWith(
        translate('composer.handsFree.permission'),
        '',
        expect.anything(),
      );
    },
  );

  test.each([
    ['a reply that is over', false, ['Fill it from last year.']],
    ['one that is still read', true, []],
  ])('who repeats %s is understood', async (_, isRead, expected) => {
    // For a reply that is over, the mock reports it when asked about an earlier time but not about
    // this very moment; for one still being read it reports it at any time. The controller can
    // thus tell a user who repeats the reply from the device hearing itself.
    const readAloudSince = (at: number) => (isRead || at < Date.now() ? ['Shall I fill it from last year?'] : []);
    const { controller, hear, sent } = testDictation({ deps: { readAloudSince } });
    controller.listenOnLaunch(true);
    await wait(2_000);
    await hear('Fill it from last year.');
    await wait(3_000);
    expect(sent).toEqual(expected);
  });

  // The columns are what is heard first, what is heard next, and what must be sent. The line is
  // recognised without its capital and full stop, by its last word alone, and in Japanese without
  // a space after it.
  test.each([
    ['Not sent.', 'Not sent. Buy bread.', 'Buy bread.'],
    ['not sent', 'not sent buy bread', 'buy bread'],
    ['sent', 'sent buy bread', 'buy bread'],
    ['送信されていません', '送信されていませんパン', 'パン'],
  ])(
    '“%s”, said for another thread as the microphone opens, is not taken for the user’s words',
    async (line, heard, message) => {
      const setup = { deps: { linesSince: () => ['Not sent.', '送信されていません。'] } };
      const { controller, hear, partial, shown, sent, listens } = testDictation(setup);
      controller.listenOnLaunch(true);
      partial('not');
      await hear(line);
      // Hearing nothing but the line must not use up the user's turn: the recogniser is started a
      // second time, and the partial “not” is gone from the screen.
      expect([listens.length, controller.state.get().listening, shown()]).toEqual([2, true, '']);
      await hear(heard);
      await wait(3_000);
      expect(sent).toEqual([message]);
    },
  );

  // An empty result normally keeps the last partial, as the tests of a failing recogniser show.
  // Here that partial is the device's own line, so it has to be compared with the spoken lines
  // first.
  test('“Not sent.” itself is no message when the recogniser ends without a result', async () => {
    const { controller, hear, partial, box } = testDictation({ deps: { linesSince: () => ['Not sent.'] } });
    controller.listenOnLaunch(true);
    for (const words of ['not', 'not sent']) partial(words);
    await hear('');
    expect(box.get()).toBe('');
  });

  // The message goes out with no wait after the words, although “Um” at its start could be worth
  // tidying. The `true` from `takeVetted` shows that the message was marked, so that later steps
  // need not ask on a screen that nobody sees.
  test('eyes-free, no offer on the screen holds up what is to be sent', async () => {
    const { controller, hear, sent } = testDictation();
    controller.listenOnLaunch(true);
    await hear('Um, I’ll be there at six, send it.');
    expect(sent.map((message) => [message, takeVetted(message)])).toEqual([['Um, I’ll be there at six', true]]);
  });

  // Both ways to end count: a launch that heard nothing, and one whose message has been sent after
  // 3 s. One call each means that the two paths do not both fire.
  test.each(['', 'hello'])('eyes-free, the screen goes out again after hearing “%s”', async (words) => {
    const { controller, hear, deps } = testDictation();
    controller.listenOnLaunch(true);
    await hear(words);
    await wait(3_000);
    expect(deps.screenOffIfCovered).toHaveBeenCalledOnce();
  });
});

// This dictation starts with the mic key and not by a launch, so it is the dark screen that tells
// the controller to speak. With the lost photo nothing is sent, and the controller has to report
// the waiting message by itself.
test.each([
  ['that could not be sent', false],
  ['that has lost its photo, and so waits', true],
])('whoever puts the phone away after the mic key hears of a message %s', async (_, isFileLost) => {
  const { controller, hear, press, sent, deps } = testDictation({
    isFileLost,
    deps: { isScreenDark: async () => true },
  });
  press(true);
  controller.listen();
  await hear('What is this?');
  // `ready()` is not called, so the countdown takes up to 6 s as in the tests of this recogniser
  // above; 7 s covers it.
  await wait(7_000);
  expect(sent).toEqual(isFileLost ? [] : ['What is this?']);
  if (!isFileLost) controller.sendFailed('thread.notSent');
  // `isScreenDark` answers with a promise, so the spoken line comes a little after `sendFailed`.
  await wait();
  expect(deps.say).toHaveBeenCalledExactlyOnceWith(translate('thread.notSent'), '', { session: 's1' });
});
