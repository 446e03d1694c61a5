import * as v from 'valibot';
import { sendSessionAnswer } from '~/core/api/conversations/conversations';
import { threadServer } from '~/core/net/routing/threadServers';
import { currentServerBase } from '~/core/pairing/serverBase';
import { clearDraftAfterSend } from '~/core/sessions/drafts/drafts';
import { translate } from '~/i18n/runtime';
import { list, maybe, text, validItems } from '~/lib/data/fields';
import { createStore, storedStore } from '~/lib/store';
import type { Approval, AskedQuestion, QuestionOption } from './messageTypes';
import { addToDraft } from './sends';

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

const begunAnswer = v.object({ session: v.string(), questions: v.string(), picks: list(pick) });
type BegunAnswer = v.InferOutput<typeof begunAnswer>;

const maxBegun = 20;

/** Answers that were begun and not sent yet. The newest comes last. */
const begunAnswers = storedStore('mivora.chat.begunAnswers', validItems(begunAnswer), []);

const ownWords = ({ picks }: BegunAnswer) => picks.map(({ other }) => other.trim()).filter(Boolean);

/** Ends answers. The user's own words go into the box of their thread. Returns whether there were any. */
function giveUp(isOver: (answer: BegunAnswer) => boolean): boolean {
  if (!begunAnswers.get().some(isOver)) return false;
  let over: BegunAnswer[] = [];
  // Another tab may have done so a moment ago.
  begunAnswers.set((all) => {
    over = all.filter(isOver);
    return all.filter((answer) => !over.includes(answer));
  });
  for (const answer of over) for (const words of ownWords(answer)) addToDraft(answer.session, words);
  return over.some((answer) => ownWords(answer).length > 0);
}

export const readPicks = (session: string, questions: AskedQuestion[]): Pick[] | undefined => {
  const key = questionSetKey(questions);
  return begunAnswers.get().find((answer) => answer.session === session && answer.questions === key)?.picks;
};

/** Keeps what the user has chosen and written, until it is sent or the question is over. */
export function keepPicks(session: string, questions: AskedQuestion[], picks: Pick[]): void {
  const key = questionSetKey(questions);
  const isBegun = picks.some(({ selected, other }) => selected.length > 0 || other.trim() !== '');
  begunAnswers.set((all) => {
    const others = all.filter((answer) => answer.session !== session || answer.questions !== key);
    return isBegun ? [...others, { session, questions: key, picks }] : others;
  });
  const oldest = begunAnswers.get().slice(0, -maxBegun);
  giveUp((answer) => oldest.includes(answer));
}

/** The threads for which the user has written an answer of their own. */
export const sessionsWithOwnWords = () =>
  begunAnswers.get().flatMap((answer) => (ownWords(answer).length ? answer.session : []));

export const forgetAnswers = (isOwn: (session: string) => boolean) =>
  begunAnswers.set((all) => all.filter(({ session }) => !isOwn(session)));

/** Threads whose answer is on its way, with what they have asked since. Only the outcome tells what was taken. */
const sending = new Map<string, Approval | null | undefined>();

const answeredElsewhere = createStore('');

/** Calls the listener when own words for a question went into the thread's box, because others had answered. */
export const onAnsweredElsewhere = (session: string, listener: () => void) =>
  answeredElsewhere.subscribe(() => answeredElsewhere.get() === session && listener());

function returnOwnWords(session: string, asked: Approval | null): boolean {
  const isOver = (answer: BegunAnswer) =>
    answer.session === session && answer.questions !== (asked && questionSetKey(asked.questions));
  return giveUp(isOver);
}

/** Notes what a thread asks now. An answer to anything else is over. */
export function noteAsked(session: string, asked: Approval | null): void {
  if (sending.has(session)) {
    sending.set(session, asked);
  } else if (returnOwnWords(session, asked)) {
    answeredElsewhere.set(session);
    answeredElsewhere.set('');
  }
}

/** How answering went: the error is empty on success, and belongs to the question with that key, if any. */
export interface AnswerResult {
  error: string;
  key: string;
  /** What the thread asks now; undefined if that isn't known. */
  next?: Approval | null;
}

/** The question was over already, and the agent asks nothing else. */
export const isAnsweredElsewhere = ({ error, next }: AnswerResult) => error !== '' && next === null;

/** An option's number, the answers to a question set, or what to tell the agent in place of an answer. */
export type Reply = number | QuestionAnswer[] | { decline: string };

function replyFields(id: string | undefined, reply: Reply) {
  if (typeof reply === 'number') return { choice: reply };
  const request = { request_id: id || undefined };
  return Array.isArray(reply)
    ? { ...request, answers: reply }
    : { ...request, decision: 'deny' as const, message: reply.decline };
}

/** Answers what an agent asks. Never rejects. If that changed meanwhile, the user chooses again. */
export async function answerQuestion(
  session: string,
  { key, id }: { key: string; id?: string },
  reply: Reply,
  server = threadServer(session) ?? currentServerBase(),
): Promise<AnswerResult> {
  sending.set(session, undefined);
  const result = await sendSessionAnswer({ session, key, ...replyFields(id, reply) }, server);
  const askedSince = sending.get(session);
  sending.delete(session);
  if (!result.ok && !result.changed) {
    // Nobody can know whether the words were taken, so the user decides.
    if (askedSince !== undefined) returnOwnWords(session, askedSince);
    return { error: result.error, key };
  }
  if (result.ok && Array.isArray(reply)) {
    forgetAnswers((other) => other === session);
    // Another tab may have taken them for words that were never sent.
    for (const { other_text: words = '' } of reply) clearDraftAfterSend(session, words);
  }
  const next = result.ok ? result.res.approval : result.approval;
  returnOwnWords(session, next);
  if (result.ok) return { error: '', key: '', next };
  return next
    ? { error: translate('thread.questionChanged'), key: next.key, next }
    : { error: translate('thread.answeredElsewhere'), key: '', next };
}
