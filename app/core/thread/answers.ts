import * as v from 'valibot';
import { sendSessionAnswer } from '~/core/api/conversations/conversations';
import { pageId } from '~/core/device/livePages';
import type { Approval, AskedQuestion, QuestionOption } from '~/core/model/messageTypes';
import { clearThreadNotification } from '~/core/native/notify/notifications';
import { threadServer } from '~/core/net/routing/threadServers';
import { currentServerBase } from '~/core/servers/serverBase';
import { boxOf } from '~/core/sessions/drafts/box';
import { noteAnswered } from '~/core/sessions/reads/answered';
import { unmarkArrived } from '~/core/sessions/seen/marks';
import { removeNotices } from '~/core/sessions/seen/noticeList';
import { announce, discardSend, markFailed, type PendingSend, pendingSends } from '~/core/sessions/sends/sends';
import { translate } from '~/i18n/runtime';
import { type Id, list, maybe, text, validItems } from '~/lib/data/fields';
import { createEvent, storedStore } from '~/lib/store';
import { nowSeconds } from '~/lib/time';

const pick = v.object({
  selected: list(v.number()),
  other: text,
  /** The user has dealt with the question, whether or not it has an answer now. */
  settled: maybe(v.boolean()),
});

/** What the user has chosen for one question so far: the options' numbers, ascending, and own words as typed. */
export type Pick = v.InferOutput<typeof pick>;

/** One question's answer: the numbers of the chosen options, and the user's own words. */
export interface QuestionAnswer {
  question_index: number;
  selected: number[];
  other_text?: string;
}

/** The number by which an option is chosen. */
export const optionNumber = (option: QuestionOption, at: number): number => option.n ?? at + 1;

/** What makes one question set the same as another. */
export const questionSetKey = (questions: AskedQuestion[]): string =>
  JSON.stringify(
    questions.map(({ header, question, multiSelect, free_text: freeText, options }) => [
      header,
      question,
      Boolean(multiSelect),
      freeText !== false,
      options.map((option, at) => [optionNumber(option, at), option.label]),
    ]),
  );

const begunAnswer = v.object({
  session: v.string(),
  questions: v.string(),
  picks: list(pick),
  /** It was sent as it stands, by the page with this id. That is empty once the request has failed. */
  sent: maybe(v.object({ id: v.string(), page: v.string() })),
});
type BegunAnswer = v.InferOutput<typeof begunAnswer>;

/** Answers that were begun, and that no server has accepted yet. */
const begunAnswers = storedStore('mivora.chat.begunAnswers', validItems(begunAnswer), []);

const ownWords = ({ picks }: BegunAnswer) =>
  picks
    .map(({ other }) => other.trim())
    .filter(Boolean)
    .join('\n\n');

/** What the user has written for a question that is over. */
export interface LeftWords {
  session: string;
  /** Empty while the user speaks them. */
  words: string;
  /** The question set that they answer. */
  questions: string;
  /** They were sent, and nobody knows whether they arrived. */
  maybeSent: boolean;
}

/**
 * Gives the user's own words back: into the box of their thread or, if they were sent, as a message there, which fails
 * when the page that sends it ends.
 */
function returnWords(answer: BegunAnswer): LeftWords[] {
  const { session, questions, sent } = answer;
  const words = ownWords(answer);
  if (!words) return [];
  if (sent) {
    const send: PendingSend = { ...sent, text: words, at: nowSeconds(), before: [], state: 'sending', aside: 'answer' };
    pendingSends(session).set((sends) => [...sends, send]);
    if (!sent.page) markFailed(session, sent.id, { error: '', unanswered: true });
  } else {
    boxOf(session).put({ text: words });
  }
  return [{ session, words, questions, maybeSent: sent !== undefined }];
}

/** Ends answers, and returns what the user had written for them. */
function giveUp(isOver: (answer: BegunAnswer) => boolean): LeftWords[] {
  if (!begunAnswers.get().some(isOver)) return [];
  let over: BegunAnswer[] = [];
  // Another tab may have done so a moment ago.
  begunAnswers.set((all) => {
    over = all.filter(isOver);
    return all.filter((answer) => !over.includes(answer));
  });
  return over.flatMap(returnWords);
}

export const readPicks = (session: string, questions: AskedQuestion[]): Pick[] | undefined => {
  const key = questionSetKey(questions);
  return begunAnswers.get().find((answer) => answer.session === session && answer.questions === key)?.picks;
};

/** Calls the listener when begun answers have changed, here or in another tab. Returns an unsubscribe function. */
export const onPicksKept = begunAnswers.subscribe;

/** Keeps what the user has chosen and written, until it is sent or the question is over. */
export function keepPicks(session: string, questions: AskedQuestion[], picks: Pick[]): void {
  const key = questionSetKey(questions);
  const isBegun = picks.some(({ selected, other }) => selected.length > 0 || other.trim() !== '');
  begunAnswers.set((all) => {
    const others = all.filter((answer) => answer.session !== session || answer.questions !== key);
    return isBegun ? [...others, { session, questions: key, picks }] : others;
  });
}

/** The threads for which the user has written an answer of their own. */
export const sessionsWithOwnWords = () =>
  begunAnswers.get().flatMap((answer) => (ownWords(answer) ? answer.session : []));

export const forgetAnswers = (isOwn: (session: string) => boolean) =>
  begunAnswers.set((all) => all.filter(({ session }) => !isOwn(session)));

const wordsLeft = createEvent<LeftWords>();

/** Calls the listener when a question ends for which the user has written something, without having answered it here. */
export const onWordsLeft = (session: string, listener: (left: LeftWords) => void) =>
  wordsLeft.on((left) => {
    if (left.session === session) listener(left);
  });

/** Calls the listener when words for a question went into the thread's box, because others had answered. */
export const onAnsweredElsewhere = (session: string, listener: () => void) =>
  onWordsLeft(session, ({ maybeSent }) => maybeSent || listener());

/** Returns a test for a thread's answers to anything but what it asks now. */
const overIn = (session: string, asked: Approval | null) => (answer: { session: string; questions: string }) =>
  answer.session === session && answer.questions !== (asked && questionSetKey(asked.questions));

/** Threads whose answer is on its way, with what they have asked since. Only the outcome tells what was taken. */
const sending = new Map<string, Approval | null | undefined>();

/** An answer that the user speaks, until its words are written down. */
interface SpokenAnswer {
  session: string;
  questions: string;
  /** Where the question was answered meanwhile. */
  answered?: 'here' | 'elsewhere';
}
const spoken = new Set<SpokenAnswer>();

/**
 * Call it when the user begins to speak an answer. The returned function takes the words, and returns whether the answer can
 * still have them. If not, they are in the thread's box.
 */
export function beginSpoken(session: string, questions: AskedQuestion[]): (words: string) => boolean {
  const answer: SpokenAnswer = { session, questions: questionSetKey(questions) };
  spoken.add(answer);
  return (words) => {
    spoken.delete(answer);
    if (!answer.answered && !sending.has(session)) return true;
    if (words) boxOf(session).put({ text: words }, 'apart');
    if (words && answer.answered === 'elsewhere') wordsLeft.emit({ ...answer, words, maybeSent: false });
    return false;
  };
}

/**
 * Notes what a thread asks now. An answer to anything else is over. A list, which may be behind, tells that only of the question
 * that it had `listed` before.
 */
export function noteQuestion(session: string, asked: Approval | null, listed?: Approval): void {
  if (sending.has(session)) return void sending.set(session, asked);
  const isOther = overIn(session, asked);
  const isOver = (answer: { session: string; questions: string }) =>
    isOther(answer) && (!listed || answer.questions === questionSetKey(listed.questions));
  const left = giveUp(isOver);
  for (const answer of spoken) {
    if (answer.answered || !isOver(answer)) continue;
    answer.answered = 'elsewhere';
    if (!left.length) left.push({ ...answer, words: '', maybeSent: false });
  }
  for (const words of left) wordsLeft.emit(words);
}

/** How answering went: the error is empty on success, and belongs to the question with that key, if any. */
export interface AnswerResult {
  error: string;
  key: Id;
  /** Nobody knows whether it was taken. */
  unanswered?: boolean;
  /** What the thread asks now; undefined if that isn't known. */
  next?: Approval | null;
}

/** The question was over already, and the agent asks nothing else. */
export const isAnsweredElsewhere = ({ error, next }: AnswerResult) => error !== '' && next === null;

/** An option's number, the answers to a question set, or what to tell the agent in place of an answer. */
export type Reply = Id | QuestionAnswer[] | { decline: string };

function replyFields(id: Id | undefined, reply: Reply) {
  if (typeof reply !== 'object') return { choice: reply };
  const request = { request_id: id || undefined };
  return Array.isArray(reply)
    ? { ...request, answers: reply }
    : { ...request, decision: 'deny' as const, message: reply.decline };
}

type Outcome = 'taken' | 'refused' | 'unknown';

/** Stores that an answer is on its way. The returned function takes the outcome. */
function noteSent(session: string, questions: string): (outcome: Outcome) => void {
  const sent = { id: `answer-${Date.now()}`, page: pageId() };
  const isSent = (answer: BegunAnswer) => answer.session === session && answer.questions === questions;
  // An earlier attempt may have arrived.
  const before = begunAnswers.get().find(isSent)?.sent;
  begunAnswers.set((all) => all.map((answer) => (isSent(answer) ? { ...answer, sent } : answer)));
  return (outcome) => {
    begunAnswers.set((all) =>
      all.flatMap((answer) => {
        if (answer.sent?.id !== sent.id) return answer;
        if (outcome === 'taken') return [];
        return { ...answer, sent: outcome === 'refused' ? before : { ...sent, page: '' } };
      }),
    );
    // Another tab may have noticed first that the question is over.
    if (outcome === 'taken') discardSend(session, sent.id);
    else markFailed(session, sent.id, { error: '', unanswered: outcome === 'unknown' });
  };
}

/** Answers what an agent asks. Never rejects. If that changed meanwhile, the user chooses again. */
export async function answerQuestion(
  session: string,
  { key, id, questions, asked_at }: Approval,
  reply: Reply,
  server = threadServer(session) ?? currentServerBase(),
): Promise<AnswerResult> {
  const settle = Array.isArray(reply) ? noteSent(session, questionSetKey(questions)) : undefined;
  sending.set(session, undefined);
  const sentAt = Date.now();
  const result = await sendSessionAnswer({ session, key, ...replyFields(id, reply) }, server);
  const askedSince = sending.get(session);
  sending.delete(session);
  if (!result.ok && !result.changed) {
    settle?.('unknown');
    if (askedSince !== undefined) noteQuestion(session, askedSince);
    announce(session, result.unanswered ? 'unknown' : 'failed', true);
    return { error: result.error, key, unanswered: result.unanswered };
  }
  settle?.(result.ok ? 'taken' : 'refused');
  const next = result.ok ? result.res.approval : result.approval;
  // What is left was not meant as the answer. Whoever hears of the answer must not take it for that of others.
  if (result.ok) {
    giveUp(overIn(session, next));
    for (const answer of spoken) if (answer.session === session) answer.answered = 'here';
  }
  noteAnswered(session, key, next, asked_at);
  if (result.ok) {
    // The agent may have asked something else since.
    removeNotices((notice) => notice.session === session && notice.urgent && notice.at <= sentAt);
    if (!next && unmarkArrived(session, sentAt)) clearThreadNotification(session);
    return { error: '', key: '', next };
  }
  noteQuestion(session, next);
  return next
    ? { error: translate('thread.questionChanged'), key: next.key, next }
    : // The browser may have sent it twice, so it isn't known who was first.
      { error: translate('pairAsk.answered'), key: '', next };
}
