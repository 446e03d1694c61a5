import { expect, test, vi } from 'vitest';
import { sendSessionAnswer } from '~/core/api/conversations/conversations';
import { readDraft, writeDraft } from '~/core/sessions/drafts/drafts';
import { answerQuestion, keepPicks, noteAsked, readPicks } from './answers';
import type { Approval } from './messageTypes';

vi.mock('~/core/api/conversations/conversations', () => ({ sendSessionAnswer: vi.fn() }));

const asked = (question: string): Approval => ({
  key: question,
  kind: 'question',
  options: [],
  questions: [{ question, options: [{ label: 'Red' }] }],
});
const blue = [{ selected: [], other: ' Blue ' }];
const answers = [{ question_index: 0, selected: [], other_text: 'Blue' }];
const colour = asked('Which colour?');

/** Begins an answer in a new thread whose box holds a draft. */
function begin(session: string) {
  writeDraft(session, 'A draft');
  keepPicks(session, colour.questions, blue);
  return () => [readDraft(session).text, readPicks(session, colour.questions)];
}

const kept = ['A draft', blue];
const returned = ['A draft\n\nBlue', undefined];

test('own words go into the box once their question is over', () => {
  const words = begin('over');
  noteAsked('over', { ...colour, key: 'asked anew' });
  noteAsked('another thread', null);
  expect(words()).toEqual(kept);
  noteAsked('over', asked('Which size?'));
  noteAsked('over', null);
  expect(words()).toEqual(returned);
});

test.each([
  ['taken', { ok: true, res: { approval: null } }, ['A draft', undefined], /^$/],
  ['too late', { ok: false, changed: true, approval: null, error: 'late' }, returned, /already answered elsewhere/],
  ['changed', { ok: false, changed: true, approval: colour, error: 'late' }, kept, /choose again/],
  ['failed', { ok: false, changed: false, error: 'No network' }, returned, 'No network'],
] as const)('when an answer is %s, no word is lost or doubled', async (name, outcome, expected, error) => {
  const words = begin(name);
  vi.mocked(sendSessionAnswer).mockImplementation(async () => {
    // The thread says so before the answer's own result is here.
    noteAsked(name, null);
    return outcome;
  });
  expect((await answerQuestion(name, colour, answers, 'https://home.test')).error).toMatch(error);
  expect(words()).toEqual(expected);
});

test('of many begun answers the oldest goes into its box', () => {
  const words = begin('first');
  for (let n = 0; n < 20; n += 1) keepPicks(`other ${n}`, colour.questions, blue);
  expect(words()).toEqual(returned);
});
