/*
 * Renders the speech controls in a browser page against a fake server: the stubbed `fetch` serves
 * `now` as the speech record and `answers` by path, and logs commands in `posted`. A test sets
 * these up before `show`, which pairs a new server, starts the polling and waits for the main key;
 * `report` then changes the record midway. The clock is fake but also runs by itself, so a test
 * can skip ahead with `pass` while its assertions poll. The variables are shared by the tests, and
 * `beforeEach` sets them anew.
 */
import { type ComponentProps, useState } from 'react';
import { createMemoryRouter, type NavigateFunction } from 'react-router';
import { RouterProvider } from 'react-router/dom';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import type { SpeechNow } from '~/core/api/speech/speech';
import { readApproval } from '~/core/model/messageTypes';
import { refreshFeaturesOf } from '~/core/net/features/features';
import { pairPage } from '~/core/pairing/testPairing';
import { resetAllServerStores } from '~/core/servers/serverStore';
import { boxOf } from '~/core/sessions/drafts/box';
import { readDraft } from '~/core/sessions/drafts/drafts';
import { publishTimeline } from '~/core/thread/spoken/publishedTimelines';
import { wireCore } from '~/core/wire';
import { pressOn } from '~/shell/gestures/testPointer';
import { resetTips, setTipsOn } from '~/shell/tips/tips';
import { render } from '~/shell/ui/render';
import { InSpeechProvider } from '~/speech/store/SpeechProvider';
import { speech } from '~/speech/store/speech';
import { speechRecord } from '~/speech/store/testSpeech';
import { closeTalkDock, ReplayBelowContext, TalkDockContext } from './playerSlots';
import { SpeechControls } from './SpeechControls';
import { talkInThread } from './useTalkTo';

wireCore();

/**
 * Newest first: the ids are 9, 8, 7 and 6, the times 900 down to 897. The first entry is the reply
 * in `tides`.
 */
const recent = ['Tides', 'Release', 'Export', 'Watering'].map((title, index) => ({
  id: 9 - index,
  session: title.toLowerCase(),
  title,
  at: 900 - index,
}));
const tides = { session: 'tides', title: 'Tides', turn: { id: 9, at: 900 } };

/**
 * Read at each request for the record, so a change shows at the next poll.
 */
let now: Partial<SpeechNow>;
/**
 * The key is a path, or a method and a path where reading and writing need different answers.
 */
let answers: Record<string, object>;
let posted: object[];
/** While set, POSTs wait for it. */
let gate: Promise<void> | undefined;
let stopPolling: () => void;

vi.stubGlobal('fetch', async (url: string, { method, body }: RequestInit = {}) => {
  const { pathname } = new URL(url);
  if (pathname === '/speech/now') return Response.json(speechRecord(now));
  // Writes to the device and draft paths get an answer but aren't logged, so they don't turn up
  // among the expected commands.
  if (method === 'POST' && !/^\/(device|draft)/.test(pathname)) {
    // Logged before the gate, so that a test can see a request that still waits for its answer.
    posted.push({ path: pathname, ...JSON.parse(String(body)) });
    await gate;
  }
  // The entry with a method goes first. An entry may be a promise that the test settles later, and
  // without one the answer is an empty object.
  const answer = await (answers[`${method} ${pathname}`] ?? answers[pathname] ?? {});
  return Response.json(answer, { status: 'error' in answer ? 400 : 200 });
});

let servers = 0;
const hourMs = 3_600_000;

beforeEach(() => {
  // The store remembers when the last command ended, so time must not go back between tests.
  const start = Date.now() + servers * hourMs;
  // Only timeouts and `Date` are fake; intervals and animation frames stay real.
  vi.useFakeTimers({ now: start, shouldAdvanceTime: true, toFake: ['setTimeout', 'clearTimeout', 'Date'] });
  resetAllServerStores();
  setTipsOn(false);
  speech.dismissFinished();
  closeTalkDock();
  // A live reply, 10 s into its 40.
  now = { ...tides, live: true, pos: 10, dur: 40, sentence: 'High water is at noon.' };
  answers = {
    '/features': { mark_heard_now: true, speech_recent: true },
    '/speech/recent': { items: recent },
    '/speech/sentences': { sentences: Array(12).fill('A sentence.') },
  };
  posted = [];
  gate = undefined;
});

afterEach(async () => {
  stopPolling();
  // Timers that are still pending fire while the clock is fake, before real time returns.
  await vi.advanceTimersByTimeAsync(5_000);
  vi.useRealTimers();
});

type Props = ComponentProps<typeof SpeechControls> & { hasTextBox?: boolean };

/**
 * Plays the page around the controls. The slot's element goes into state through its ref, so the
 * context is null in the first render and holds the element after it. With neither `here` nor
 * `hasTextBox` it stays null.
 */
function Page({ hasTextBox, ...props }: Props) {
  const [slot, setSlot] = useState<HTMLElement | null>(null);
  return (
    <ReplayBelowContext value={slot}>
      <SpeechControls {...props} />
      {(hasTextBox || props.here) && <div ref={setSlot} data-testid="slot" />}
    </ReplayBelowContext>
  );
}

/**
 * A talk dock that only names its session, which shows whom a held key would talk to.
 */
const Dock = ({ session }: { session: string }) => <p>Talking to {session}</p>;

/** Shows the stack, on a thread's page when `here` is given, and otherwise on a new chat's when there is a text box. */
async function show(props: Props = {}) {
  // Features are cached by server, so each test has its own.
  const base = `https://desk-${++servers}.test`;
  pairPage({ base });
  // The features are fetched before the first render, so a test that wants others must change
  // `answers` before it calls `show`.
  await refreshFeaturesOf(base);
  stopPolling = speech.start();
  const element = (
    <InSpeechProvider value>
      <TalkDockContext value={Dock}>
        <Page {...props} />
      </TalkDockContext>
    </InSpeechProvider>
  );
  // The path matches everything, so the controls stay mounted when a test goes to a thread.
  const router = createMemoryRouter([{ path: '*', element }]);
  await render(<RouterProvider router={router} />);
  await expect.element(byId('main-key')).toBeVisible();
  return router;
}

const byId = (id: string) => page.getByTestId(id);
const key = (name: string | RegExp) => page.getByRole('button', { name });
/**
 * Puts a finger down and leaves it there: `to` moves it and `lift` ends the press.
 */
const press = (id: string) => pressOn(byId(id).element());
const pass = (ms: number) => vi.advanceTimersByTimeAsync(ms);
/**
 * Polls until the whole log matches. The number of requests must be the same, but each is compared
 * only in the fields given.
 */
const expectPosted = (...requests: object[]) => expect.poll(() => posted).toMatchObject(requests);

/**
 * Fields that aren't given keep their values. The refresh spares the wait for the next poll.
 */
function report(change: Partial<SpeechNow>): void {
  now = { ...now, ...change };
  speech.refresh();
}

test('a speed drag sends its presses one after the other, and none from the top of the ladder', async () => {
  await show();
  let answer = () => {};
  gate = new Promise((resolve) => {
    answer = resolve;
  });
  // A drag of 100 to the right is worth two presses.
  press('speed-drag').to(100, 0).lift();
  // The label already shows the goal, though the first request is still held at the gate.
  await expect.element(byId('speed-drag')).toHaveTextContent('1.5×');
  await pass(1_000);
  // The second press waits for the answer to the first.
  expect(posted).toHaveLength(1);
  answer();
  await expectPosted({ action: 'speed+' }, { action: 'speed+' });

  report({ speed: 3 });
  await expect.element(byId('speed-drag')).toHaveTextContent('3×');
  press('speed-drag').to(100, 0).lift();
  await pass(1_000);
  // At 3× the same drag adds nothing to the two requests from before.
  expect(posted).toHaveLength(2);
});

test.each([
  [true, { path: '/speech/heard', now: true }],
  [false, { action: 'jump-end' }],
])('holding the end key, with mark_heard_now %s', async (offered, request) => {
  answers['/features'] = { mark_heard_now: offered };
  await show();
  const finger = press('end-key');
  // Long enough to count as a hold, so lifting the finger is no longer a tap.
  await pass(510);
  finger.lift();
  await pass(500);
  await expectPosted(request);
});

test('arrow keys on the seek line go from sentence to sentence, and wait until these are known', async () => {
  // A reply of its own, whose sentences the other tests don't know.
  const turn = { id: 12, at: 950 };
  // At 0.9 s the second sentence has just begun, so the next one is the third.
  now = { ...now, turn, pos: 0.9 };
  const timeline = { sentences: ['Yes.', 'High water is at noon.', 'Bring boots.'], offsets: [0, 0.9, 24.9] };
  // The message carries the turn's own id and time along with the timeline.
  const spoken = { ...turn, timeline };
  answers['/conversation/log'] = { messages: [{ id: 'm1', role: 'assistant', at: 950, parts: [], spoken }] };
  await show();
  page.getByRole('slider', { name: 'Position in the reply' }).element().focus();
  await userEvent.keyboard('{ArrowRight}');
  // Sentences are counted from 0, so 2 is “Bring boots.”
  await expectPosted({ action: 'goto-sentence', arg: 2 });

  // 25 is past the last offset, 24.9, so this is the last sentence; 40 − 25 leaves 15 s to show.
  report({ pos: 25 });
  await expect.element(byId('speech-time')).toHaveTextContent('0:15');
  // The last sentence would begin again.
  await userEvent.keyboard('{ArrowRight}');
  await expectPosted({ arg: 2 }, { action: 'jump-end' });
});

test('the main key skips by notches, stops as unheard on a diagonal, and opens the talk dock when held', async () => {
  await show();
  const finger = press('main-key').to(100, 0);
  // The two notches show while the finger is still down. Once it lifts, each becomes a `skip+` of
  // its own.
  await expect.element(byId('sentence-drag-n')).toHaveTextContent('+2');
  finger.lift();
  await expectPosted({ action: 'skip+' }, { action: 'skip+' });

  posted = [];
  // Down and to the left: one request stops the voice, another marks turn 9 as unheard.
  press('main-key').to(-80, 80).lift();
  await expectPosted({ action: 'stop' }, { ids: [9], unheard: true });

  posted = [];
  // This hold needs no `pass`, as the clock runs on while the assertion polls.
  const hold = press('main-key');
  await expect.element(page.getByText('Talking to tides')).toBeVisible();
  hold.lift();
  expect(document.documentElement).toHaveClass('talk-docked');
  // Lifting the finger after a hold must not act as a tap, which would pause the reply.
  expect(posted).toEqual([]);
});

test('a key that is held as the next chat begins talks to nobody', async () => {
  await show();
  const finger = press('main-key');
  // The reading moves to another chat under the finger. The press was meant for “Tides”, so it may
  // open a dock neither for that nor for “Release”.
  report({ session: 'release', title: 'Release', turn: { id: 10, at: 950 }, pos: 0 });
  await expect.element(page.getByText('Release')).toBeVisible();
  await pass(500);
  finger.lift();
  report({ session: 'export', title: 'Export', turn: { id: 11, at: 960 }, pos: 0 });
  await expect.element(page.getByText('Export')).toBeVisible();
  // This press comes just after a change of chat, so it too may have been meant for the chat
  // before.
  const soon = press('main-key');
  await pass(500);
  soon.lift();
  await expect.element(page.getByText(/^Talking to/)).not.toBeInTheDocument();
});

test('quick presses of the start key walk back through the replies before the server reports any', async () => {
  // Near the beginning, where the key leads to the reply before.
  now.pos = 2;
  await show();
  for (const title of ['Release', 'Export', 'Watering']) {
    await expect.element(byId('start-key')).toHaveAccessibleName(`Back to the reply before: ${title}`);
    press('start-key').lift();
  }
  // Release, Export and Watering have the ids 8, 7 and 6. Each press counts from the one before
  // it, not from the record.
  await expectPosted({ arg: 8 }, { arg: 7 }, { arg: 6 });
  await pass(5_000);
  // The record still says “Tides”. After 5 s without news the key drops its own count and starts
  // from the record again.
  await expect.element(byId('start-key')).toHaveAccessibleName('Back to the reply before: Release');
});

test('a finished reply stays as a strip, which fades after 80 s and goes after 90 s', async () => {
  await show();
  report({ live: false });
  await expect.element(byId('replay-strip')).toBeVisible();
  // The waits add up to 70, 80 and 90 s after the end.
  await pass(70_000);
  await expect.element(byId('replay-strip')).not.toHaveClass('leaving');
  await pass(10_000);
  await expect.element(byId('replay-strip')).toHaveClass('leaving');
  await pass(10_000);
  await expect.element(byId('replay-strip')).not.toBeInTheDocument();
});

test('in a thread the bar keeps the reply, ignores a tap as it ends, and walks back from the last sentence', async () => {
  await show({ here: 'tides' });
  await expect.element(byId('slot').getByTestId('here-sentence')).toHaveTextContent('High water is at noon.');
  report({ live: false });
  await expect.element(byId('main-key')).toHaveAccessibleName('Replay');
  // Sets the clock to the moment at which the reply ended, when a tap on this key may still have
  // been meant as Pause.
  vi.setSystemTime(speech.state.get().kept?.endedAt ?? 0);
  press('main-key').lift();
  // Longer than the 90 s after which the strip outside a thread is gone; in its thread the bar has
  // to outlast that.
  await pass(100_000);
  expect(posted).toEqual([]);
  expect(document.documentElement).toHaveClass('player-tools');

  press('replay-last').lift();
  // The server lists twelve sentences, so the last one has the index 11.
  await expectPosted({ action: 'replay-id', arg: 9, sentence: 11 });
  report({ live: true });
  await expect.element(key('Back a sentence')).toBeVisible();
  await key('Back a sentence').click();
  await pass(4_000);
  await key('Back a sentence').click();
  // Right after the replay the key counts back from the sentence that was asked for: 11 − 1 = 10.
  // Four seconds later it leaves the counting to the server and sends `skip-`.
  await expectPosted({ sentence: 11 }, { sentence: 10 }, { action: 'skip-' });
});

test('a last sentence that was asked for, and is found late, doesn’t break off the next reply', async () => {
  let find = (_: object) => {};
  // Keeps the list of sentences back until the test calls `find`.
  answers['/speech/sentences'] = new Promise<object>((resolve) => {
    find = resolve;
  });
  await show();
  report({ live: false });
  await expect.element(byId('replay-last')).toBeVisible();
  await pass(1_000);
  // The index of the last sentence isn't known yet, so this press can't be sent at once.
  press('replay-last').lift();
  await pass(1_000);
  report({ live: true, session: 'release', title: 'Release', turn: { id: 10, at: 950 } });
  await expect.element(byId('main-key')).toHaveAccessibleName('Pause');
  // The index is known now, but replaying “Tides” would cut off “Release”.
  find({ sentences: ['A sentence.'] });
  await pass(1_000);
  expect(posted).toEqual([]);
});

test('the bar and the sheet show the same sentence when a reply is paused at the end of one', async () => {
  // The pause at 10 s comes 0.1 s before the second sentence begins. By the offsets alone it would
  // still be the first, but both places must show the second.
  const reply = { sentences: ['High water is at noon.', 'Low water is at six.'], offsets: [0, 10.1] };
  // The marked sentence runs ahead of the voice.
  publishTimeline('tides', { ...reply, sentence: null, elapsed: 10, delay: 0, paused: true, anchorMs: 0 });
  now = { ...now, paused: true };
  await show({ here: 'tides' });
  await expect.element(byId('here-sentence')).toHaveTextContent('Low water is at six.');
  await key('All speech controls').click();
  await expect.element(page.getByRole('dialog').getByText('Low water is at six.')).toBeVisible();
  // Other tests show this thread too, and must not find this timeline.
  publishTimeline('tides', null);
});

test('a tip of the player is not counted while the text box has taken its place', async () => {
  // Counts how often the tip was shown: it is absent before the first time, then “1”.
  const tipKey = 'mivora.chat.speedDragTip';
  await show({ here: 'tides' });
  report({ live: false });
  await expect.element(byId('replay-last')).toBeVisible();
  const slot = byId('slot').element() as HTMLElement;
  // The bar is still drawn into the slot, but nobody can see a tip in it.
  slot.hidden = true;
  // Comes after the slot is hidden, so that no visible moment can be counted.
  resetTips();
  report({ live: true });
  await expect.element(byId('replay-last')).not.toBeInTheDocument();
  await pass(100);
  expect(localStorage.getItem(tipKey)).toBeNull();
  slot.hidden = false;
  await expect.element(byId('speed-drag-tip')).toBeVisible();
  await expect.poll(() => localStorage.getItem(tipKey)).toBe('1');
});

test('the keep-reading popup follows a send, and the up-next popup waits for it', async () => {
  resetTips();
  // The state just after a send, when the tip is due.
  const keep = { on: false, sent: true, sentKey: '1', toggle: vi.fn() };
  const upNext = { key: 'tides:1', title: 'Release', on: true, playNow: vi.fn() };
  await show({ here: 'tides', keep, upNext });
  await expect.element(page.getByRole('switch', { name: 'Keep reading after send' })).toBeVisible();
  await expect.element(byId('upnext-popup')).not.toBeInTheDocument();
  // The first popup closes itself after 5 s, and only then do the 8 s of the other one begin.
  await pass(5_000);
  await expect.element(byId('upnext-popup')).toHaveTextContent('Release finishes first');
  await pass(8_000);
  await expect.element(byId('upnext-popup')).not.toBeInTheDocument();

  press('keep-reading').lift();
  await expect.element(byId('keep-reading')).toHaveAttribute('aria-expanded', 'true');
  expect(keep.toggle).toHaveBeenCalledOnce();
  // Using the bar's key ends this tip for good: the word takes the place of the count.
  expect(localStorage.getItem('mivora.chat.keepReadingTip')).toBe('done');
});

/**
 * Quick replies without a question. A test that needs both spreads this and then sets `approval`
 * over the null.
 */
const suggest = (...texts: string[]) => ({
  approval: null,
  suggestions: texts.map((text) => ({ text, source: '', agent: '' })),
});

test('a permission is granted in its thread only; other questions show their words above their options', async () => {
  const command = {
    key: 'p1',
    kind: 'permission',
    question: 'Run “rm -rf photos”?',
    options: [{ n: 1, label: 'Yes' }],
  };
  now.answers = { ...suggest('Yes, thanks'), approval: readApproval(command) };
  const router = await show();
  await expect.element(byId('mini-chips-question')).toHaveTextContent('Needs you: Run “rm -rf photos”?');
  // Outside its thread a permission shows its question but no option, and pressing the question
  // leads to the thread.
  await expect.element(key(/^Yes/)).not.toBeInTheDocument();
  await byId('mini-chips-question').click();
  expect(router.state.location.pathname).toBe('/t/tides');

  const questions = [{ question: 'When shall it go out?', options: [{ label: 'Today' }, { label: 'Tomorrow' }] }];
  report({ answers: { ...suggest('Later'), approval: readApproval({ key: 'q1', kind: 'question', questions }) } });
  await expect.element(page.getByText('When shall it go out?')).toBeVisible();
  // Two presses in quick succession, of which only one may send an answer.
  pressOn(key('Tomorrow').element()).lift();
  await key('Tomorrow').click();
  // Options are counted from 1 and questions from 0, so “Tomorrow” is 2 in question 0.
  const answer = { question_index: 0, selected: [2] };
  await expectPosted({ path: '/session/answer', session: 'tides', key: 'q1', answers: [answer] });
  await expect.element(byId('mini-chips-said')).toHaveTextContent('Answered “Tomorrow”');
});

test('quick replies above the text box of a new chat say whose they are', async () => {
  now.answers = suggest('Cancel it');
  // There is no `here`, so the replies belong to another chat than the text box does, and its
  // title has to say so.
  await show({ hasTextBox: true });
  await expect.element(key('Cancel it')).toBeVisible();
  expect(document.querySelector('.mini-chips-of')?.textContent).toBe(now.title);
});

test('a reply that is cut off shows all of its words at the first tap, and goes at the second', async () => {
  // The repeated words make the reply too long for its chip.
  const words = `Yes, thanks. Then delete all ${'of the old '.repeat(9)}photos`;
  now.answers = suggest(words);
  await show();
  await expect.element(key(words)).toBeVisible();
  // A new chip ignores the finger at first; 800 ms is past that.
  await pass(800);
  // Both taps come within a moment, so the second must not send words that have only just become
  // readable.
  await userEvent.dblClick(key(words));
  const chip = byId('mini-chip').element();
  // The chip no longer overflows, so all of its words are shown, and nothing was sent.
  expect([chip.scrollWidth > chip.clientWidth, posted]).toEqual([false, []]);
  await pass(800);
  await key(words).click();
  await expectPosted({ path: '/reply', text: words });
});

test('chips return after a failed send; after an undo, only a changed set does', async () => {
  now.answers = suggest('Yes', 'No');
  answers['/reply'] = { error: 'offline' };
  await show();
  await key('Yes').click();
  await expect.element(byId('mini-chips-said')).toHaveTextContent('Not sent: offline');

  answers['/reply'] = {};
  // This press is possible only because the chips came back after the failure.
  await key('Yes').click();
  await byId('mini-chip-undo-key').click();
  // The refused reply is in the log as well. The undo takes back the second one by its text.
  await expectPosted({ path: '/reply' }, { path: '/reply' }, { path: '/session/retract', text: 'Yes' });
  await pass(3_000);
  // The record still offers the same two answers, which must not come back after the undo.
  await expect.element(byId('mini-chips')).not.toBeInTheDocument();
  // One different text is enough to make it a new set.
  report({ answers: suggest('Yes', 'Never') });
  await expect.element(key('Never')).toBeVisible();
});

test('a held chip gets other answers, reports an empty rewrite, and can be edited in its thread', async () => {
  now.answers = suggest('Yes');
  // One pattern of each kind: `tone` rewrites the chip's words, `answers` gets other replies.
  const patterns = ['tone', 'answers'].map((kind) => ({ name: kind, label: kind, kind }));
  answers['/patterns'] = { patterns };
  // Nothing but a space, which must be reported as no answer and not become the chip's text.
  answers['/patterns/run'] = { text: ' ' };
  const router = await show();
  const holdChip = async () => {
    await expect.element(byId('mini-chip')).toBeVisible();
    // Before that, the chip ignores the finger.
    await pass(800);
    const finger = press('mini-chip');
    await expect.element(byId('mini-chip-menu')).toBeVisible();
    finger.lift();
    // The menu must still be open after half a minute, since the user may take that long to
    // choose.
    await pass(30_000);
  };
  await holdChip();
  await byId('mini-chip-menu-tone').click();
  await expect.element(byId('mini-chip-menu-error')).toHaveTextContent('Could not: no answer');
  answers['/patterns/run'] = { replies: ['Not today'] };
  await byId('mini-chip-menu-more').click();
  // The key that leads back shows that the other replies have taken the place of the first.
  await expect.element(byId('mini-chips-back')).toBeVisible();

  // The box already has text, so the chip's words must go below it on a new line and not replace
  // it.
  boxOf('tides').write('Thanks.');
  await holdChip();
  await byId('mini-chip-menu-edit').click();
  await expect.poll(() => router.state.location.pathname).toBe('/t/tides');
  expect(readDraft('tides').text).toBe('Thanks.\nNot today');
});

test('a chip that is being rewritten still goes out when the reading ends, unless its menu is closed', async () => {
  now.answers = suggest('Yes');
  answers['/patterns'] = { patterns: [{ name: 'warm', label: 'Warmer', kind: 'tone' }] };
  answers['/patterns/run'] = { text: 'Gladly' };
  await show();
  // Opens the chip's menu and asks for the warmer wording. The gate is set just before that, so
  // the rewrite stays under way until the returned function is called.
  const beginRewriting = async () => {
    await expect.element(byId('mini-chip')).toBeVisible();
    await pass(800);
    const finger = press('mini-chip');
    await expect.element(byId('mini-chip-menu')).toBeVisible();
    finger.lift();
    await pass(800);
    let answer = () => {};
    gate = new Promise((resolve) => {
      answer = resolve;
    });
    await byId('mini-chip-menu-tone').click();
    return answer;
  };
  const closed = await beginRewriting();
  // Closing the menu calls the rewrite off, so the answer that comes next must send nothing.
  await byId('mini-chip-menu-close').click();
  closed();

  const ended = await beginRewriting();
  // Here the menu goes because the reading ends. The user hasn't called anything off, so the
  // result is still sent.
  report({ live: false });
  await expect.element(byId('mini-chip-menu')).not.toBeInTheDocument();
  ended();
  const request = { path: '/patterns/run' };
  // Two rewrites but one reply, which is the second one's.
  await expectPosted(request, request, { path: '/reply', session: 'tides', text: 'Gladly' });
});

test('the sheet rolls back a refused speed setting, and chooses an output and the default again', async () => {
  const options = ['phone', 'desk'].map((name) => ({ name, label: name }));
  answers['/speech/speed-reset'] = { start: 1 };
  // Only the write is refused; reading the same path still works.
  answers['POST /speech/speed-reset'] = { error: 'read-only' };
  answers['/audio/targets'] = { channels: { speech: { current: 'phone', default: 'phone', options } } };
  answers['/audio/target'] = { current: 'desk', default: 'phone', overridden: true };
  await show();
  await key('All speech controls').click();
  await byId('speed-scope-reply').click();
  await expect.element(page.getByRole('alert')).toHaveTextContent('read-only');
  // The choice shows the old setting again, as the server didn't take the new one.
  await expect.element(byId('speed-scope-all')).toBeChecked();

  await key('Speech output').click();
  await page.getByRole('radio', { name: 'desk' }).click();
  await key('Back to the default').click();
  // The refused write is in the log too. A null target asks for the default.
  await expectPosted({ reset: true, per_thread: false }, { channel: 'speech', target: 'desk' }, { target: null });
  await userEvent.keyboard('{Escape}');
  // Escape closes only the list of outputs and leaves the sheet open.
  await expect.element(page.getByRole('dialog')).toHaveAccessibleName('Speech controls');
});

test('a speed choice keeps the focus while it is saved, and takes no other change meanwhile', async () => {
  answers['/speech/speed-reset'] = { start: 1 };
  let finishSave = () => {};
  // Keeps the save unfinished while the arrow key is pressed.
  gate = new Promise((resolve) => {
    finishSave = resolve;
  });
  await show();
  await key('All speech controls').click();
  await byId('speed-scope-thread').click();
  // An arrow key would normally choose the next radio button. During the save it may move the
  // focus, but not the choice.
  await userEvent.keyboard('{ArrowRight}');
  await expect.element(byId('speed-scope-reply')).toHaveFocus();
  await expect.element(byId('speed-scope-thread')).toBeChecked();
  // One request in all, so the arrow key has sent nothing.
  await expectPosted({ reset: false, per_thread: true });
  finishSave();
});

test('talking opens the thread, and on its own page only replaces the request', () => {
  // Nothing is rendered: the router alone keeps the location and its history.
  const router = createMemoryRouter([{ path: '*', element: null }]);
  const navigate = router.navigate as NavigateFunction;
  talkInThread(navigate, router.state.location, 'a b', { kind: 'handsFree', at: 1 }, 'Tides');
  // The space in the session's id is encoded in the path.
  expect(router.state).toMatchObject({ historyAction: 'PUSH', location: { pathname: '/t/a%20b' } });
  // This call gives no title, so the one in the location's state must survive while `start` is
  // replaced. The page is already open, so it gets no second entry in the history.
  talkInThread(navigate, router.state.location, 'a b', { kind: 'dictate', at: 2 });
  expect([router.state.historyAction, router.state.location.state]).toEqual([
    'REPLACE',
    { title: 'Tides', start: { kind: 'dictate', at: 2 } },
  ]);
});
