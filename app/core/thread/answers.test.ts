/*
 * Drives answers to an agent's questions from begun picks to their outcome, and checks where the
 * user's own words end up. The server request is mocked, while the stores behind drafts, picks and
 * sends are shared by the tests, so each case names a thread of its own. `begin` fills a thread
 * and returns a probe of its state; `answer` then plays an outcome, with room for events while the
 * request is open.
 */
import { expect, test, vi } from 'vitest';
import { sendSessionAnswer } from '~/core/api/conversations/conversations';
import type { Approval, ServerMessage } from '~/core/model/messageTypes';
import { clearThreadNotification } from '~/core/native/notify/notifications';
import { raiseNotice } from '~/core/notices/raise';
import { boxOf } from '~/core/sessions/drafts/box';
import { readDraft } from '~/core/sessions/drafts/drafts';
import { answered, askedNow } from '~/core/sessions/reads/answered';
import { noticeList } from '~/core/sessions/seen/noticeList';
import { isUnseen } from '~/core/sessions/seen/seen';
import { pruneSends } from '~/core/sessions/sends/echoes';
import { loadPendingSends } from '~/core/sessions/sends/sends';
import { nowSeconds } from '~/lib/time';
import { answerQuestion, beginSpoken, keepPicks, noteQuestion, onWordsLeft, readPicks } from './answers';

vi.mock('~/core/api/conversations/conversations', () => ({ sendSessionAnswer: vi.fn() }));
vi.mock('~/core/native/notify/notifications', { spy: true });

/**
 * The text is the key too, but `questionSetKey` ignores keys, so a copy with another key is still
 * the same question set.
 */
const asked = (question: string): Approval => ({
  key: question,
  kind: 'question',
  options: [],
  questions: [{ question, options: [{ label: 'Red' }] }],
});
const blue = [{ selected: [], other: ' Blue ' }];
const answers = [{ question_index: 0, selected: [], other_text: 'Blue' }];
const colour = asked('Which colour?');

/**
 * It has the words and about the time of a returned answer, so `pruneSends` would take it for the
 * echo if sends with `aside` were not exempt.
 */
const said: ServerMessage = { id: 'm1', role: 'user', at: nowSeconds(), parts: [{ type: 'text', text: 'Blue' }] };

/** Begins an answer in a thread that has a message of the same words, and a draft. The result tells where it is. */
function begin(session: string) {
  boxOf(session).write('A draft');
  keepPicks(session, colour.questions, blue);
  return () => [
    readDraft(session).text,
    readPicks(session, colour.questions),
    ...pruneSends(loadPendingSends(session), [said]).map(({ text, state, unanswered }) => ({
      text,
      state,
      unanswered,
    })),
  ];
}

const kept = ['A draft', blue];
const returned = ['A draft\n\nBlue', undefined];
const maybeSent = ['A draft', undefined, { text: 'Blue', state: 'failed', unanswered: true }];

const taken = { ok: true, res: { approval: null } } as const;
const tooLate = { ok: false, changed: true, approval: null, error: 'late' } as const;
const failed = { ok: false, changed: false, error: 'No network', unanswered: true } as const;

/** Answers the question. `during` happens before the outcome is known. */
async function answer(session: string, outcome: Awaited<ReturnType<typeof sendSessionAnswer>>, during = () => {}) {
  // `during` runs once `answerQuestion` has put the thread into `sending`, so a `noteQuestion` in
  // it is only remembered until the outcome is there.
  vi.mocked(sendSessionAnswer).mockImplementation(async () => {
    during();
    return outcome;
  });
  return (await answerQuestion(session, colour, answers, 'https://home.test')).error;
}

test('own words go into the box once their question is over', () => {
  const words = begin('over');
  noteQuestion('over', { ...colour, key: 'asked anew' });
  noteQuestion('another thread', null);
  expect(words()).toEqual(kept);
  // Another question set ends the answer and moves its words to the box. The `null` after it finds
  // nothing begun, so 'Blue' isn't added twice.
  noteQuestion('over', asked('Which size?'));
  noteQuestion('over', null);
  expect(words()).toEqual(returned);
});

// In the first three rows the outcome's own `approval` decides, and the `null` noted during the
// request is dropped. A failed request brings no approval, so there that `null` ends the question,
// and the words become a send of unknown fate.
test.each([
  ['taken', taken, ['A draft', undefined], /^$/],
  ['too late', tooLate, returned, 'This request was already answered.'],
  ['changed', { ...tooLate, approval: colour }, kept, /choose again/],
  ['failed', failed, maybeSent, 'No network'],
] as const)('when an answer is %s, no word is lost or doubled', async (name, outcome, expected, error) => {
  const words = begin(name);
  // The thread says so before the answer's own result is here.
  expect(await answer(name, outcome, () => noteQuestion(name, null))).toMatch(error);
  expect(words()).toEqual(expected);
});

test('words that were sent without an answer may have arrived, unless the user has changed them since', async () => {
  const words = begin('again');
  const left = vi.fn();
  onWordsLeft('again', left);
  await answer('again', failed);
  expect(words()).toEqual(kept);
  // The server has them from the first attempt.
  await answer('again', tooLate);
  // The refusal puts back the `sent` mark of the failed attempt, so the words become a doubtful
  // send and not part of the draft.
  expect(words()).toEqual(maybeSent);
  expect(left.mock.calls).toMatchObject([[{ words: 'Blue', maybeSent: true }]]);

  const changed = begin('changed since');
  await answer('changed since', failed);
  // Keeping picks builds the entry anew without `sent`, so these words count as unsent and go to
  // the box.
  keepPicks('changed since', colour.questions, blue);
  noteQuestion('changed since', null);
  expect(changed()).toEqual(returned);
});

// The last column is what `onWordsLeft` reports: '' when the question ends during speech, then
// 'Blue' once the words are written down. An answer taken here reports nothing, and a failed one
// leaves the question open.
test.each([
  ['is still asked', (name: string) => noteQuestion(name, colour), true, []],
  ['is over', (name: string) => noteQuestion(name, null), false, ['', 'Blue']],
  ['gives way to another one', (name: string) => noteQuestion(name, asked('Which size?')), false, ['', 'Blue']],
  ['was answered here', (name: string) => answer(name, taken, () => noteQuestion(name, null)), false, []],
  ['could not be answered here', (name: string) => answer(name, failed), true, []],
])(
  'words that are being spoken for a question that %s are where the user can see them',
  async (name, during, belong, told) => {
    const left = vi.fn();
    onWordsLeft(name, left);
    const belongsThere = beginSpoken(name, colour.questions);
    await during(name);
    noteQuestion(name, belong ? colour : null);
    expect([belongsThere('Blue'), readDraft(name).text]).toEqual(belong ? [true, ''] : [false, 'Blue']);
    expect(left.mock.calls.map(([{ words }]) => words)).toEqual(told);
  },
);

test('an answer ends the news of its question, and not that of the next one', async () => {
  vi.useFakeTimers({ now: 1_000_000 });
  const cleared = () => vi.mocked(clearThreadNotification).mock.calls.filter(([session]) => session === 'asks').length;
  const told = () => [noticeList.get().length, isUnseen('asks'), cleared()];
  const ask = () => {
    raiseNotice('asks', '', 'new', true);
    vi.advanceTimersByTime(1);
  };
  ask();
  expect(told()).toEqual([1, true, 0]);
  await answer('asks', taken);
  expect(told()).toEqual([0, false, 1]);
  await answer('asks', taken, () => {
    // The first answer left after its notice. This time the notice is raised at 1,000,002, after
    // the answer left at 1,000,001, so it stays.
    vi.advanceTimersByTime(1);
    ask();
  });
  expect(told()).toEqual([1, true, 1]);
  vi.useRealTimers();
});

test('words that are left when the user declines are in the box, and nobody is said to have answered', async () => {
  const words = begin('declined');
  const left = vi.fn();
  onWordsLeft('declined', left);
  // This hears of the answer as soon as `noteAnswered` stores it. `giveUp` has moved the words by
  // then, so nothing is left to report as answered elsewhere.
  answered.subscribe(() => noteQuestion('declined', askedNow('declined')));
  vi.mocked(sendSessionAnswer).mockResolvedValue(taken);
  await answerQuestion('declined', colour, { decline: 'Let me explain' }, 'https://home.test');
  expect([words(), left.mock.calls]).toEqual([returned, []]);
});
