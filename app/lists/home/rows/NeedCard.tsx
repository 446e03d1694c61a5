/*
 * Shows a thread's question and keeps the card in place after the answer, with a note on what came
 * of it. An answer goes through `answer`, which sends it inside the parent's `onAnswer`, then
 * records the end in the `endedNeeds` store and calls `onSettled`. The card reads the same store,
 * by session, to show the note and to block a question that is over. Words that the user was still
 * writing when a question ended reach the store by a second way, the `onWordsLeft` subscription.
 */
import { useEffect, useRef } from 'react';
import { ApprovalCard } from '~/conversation/questions/ApprovalCard';
import { AnswerContext, type Answerer } from '~/conversation/questions/answerContext';
import type { Approval } from '~/core/model/messageTypes';
import { threadPath } from '~/core/net/links/threadLinks';
import type { DashboardNeed } from '~/core/sessions/reads/dashboardAnswer';
import {
  type AnswerResult,
  answerQuestion,
  onWordsLeft,
  optionNumber,
  type QuestionAnswer,
} from '~/core/thread/answers';
import { formatItems, useTranslate } from '~/i18n/runtime';
import type { Id } from '~/lib/data/fields';
import { useStore } from '~/lib/store';
import { useServerOf } from '~/lists/home/dashboardRules';
import { type Followed, useFollow } from '~/shell/notices/useFollow';
import { closeNeed, EndedNote, endedNeeds, endNeed } from './EndedNote';
import { ServerChip, ThreadLink, titleOf } from './rowParts';

/** The chosen options and the user's own words. */
function answerText({ options, questions }: Approval, choice: Id | QuestionAnswer[]): string {
  // A choice that is no array is the number of one option. If no option has it, the text is empty.
  if (!Array.isArray(choice)) return options.find(({ n }) => n === choice)?.label ?? '';
  // Each answer gives the labels of its selected options, then the user's own words. With options
  // A, B and C, B and C selected and "soon" written, it adds B, C and "soon". An index without a
  // question leaves just the written words.
  const words = choice.flatMap(({ question_index: at, selected, other_text }) => {
    const offered = questions[at]?.options ?? [];
    const chosen = offered.filter((option, index) => selected.includes(optionNumber(option, index)));
    return [...chosen.map(({ label }) => label), other_text];
  });
  return formatItems(words);
}

interface NeedCardProps {
  need: DashboardNeed;
  /** Sends the answer, and keeps the card until its outcome could be read. */
  onAnswer: (send: () => Promise<AnswerResult>) => Promise<AnswerResult>;
  /** The question is over. */
  onSettled: () => void;
}

/** A thread's question or permission request, answered in place. */
export function NeedCard({ need, onAnswer, onSettled }: NeedCardProps) {
  const t = useTranslate();
  const { session, kind, approval } = need;
  const title = titleOf(need);
  const serverOf = useServerOf();
  const follow = useFollow();
  // A ref is enough, as nothing on the card depends on it: `close` reads it to dismiss the notice
  // of the last answer sent.
  const latest = useRef<Followed>(undefined);
  const card = useRef<HTMLElement>(null);
  const ended = useStore(endedNeeds, (all) => all.find((one) => one.need.session === session));
  // Compares objects, not sessions. A later question of the same session comes as another object,
  // so it stays open to answers although an ended entry is still stored.
  const isOver = ended?.need === need;
  // The entry is stored without its approval, so a card drawn from it shows the note and no
  // question. `need` is a dependency because the callback copies it; with the session alone, it
  // would store an older one.
  useEffect(
    () => onWordsLeft(session, (left) => endNeed({ need: { ...need, approval: null }, left })),
    [session, need],
  );

  const answer: Answerer['answer'] = (asked, choice) =>
    onAnswer(async () => {
      // Taken before the wait, so that the outcome can still be reported by notice if the user has
      // gone elsewhere meanwhile.
      const followed = follow();
      latest.current = followed;
      const result = await answerQuestion(session, asked, choice, serverOf(need));
      const { error, next } = result;
      if (error) {
        const text = t('thread.notSentTo', { title, why: error });
        followed.tellIfLeft({ text, failed: true, path: threadPath(session) });
      }
      // Undefined means that the outcome couldn't be read. The question then stays open: no ended
      // entry, no `onSettled`.
      if (next === undefined) return result;
      // The height is measured while the question is still drawn. It becomes the card's minimum
      // height, so the rows below don't jump when the content shrinks to a note.
      endNeed({ need, result, label: answerText(asked, choice), height: card.current?.getBoundingClientRect().height });
      onSettled();
      // An error along with a next question means that the question was replaced, so that text
      // takes the place of the error. With a `next` of null, the result goes back unchanged.
      return error && next ? { ...result, error: t('home.questionChanged') } : result;
    });
  const close = () => {
    latest.current?.dismiss();
    closeNeed(session);
  };
  return (
    <article
      ref={card}
      className="dash-card need-card"
      style={{ minHeight: ended?.height }}
      data-session={session}
      data-kind={kind}
    >
      <div className="dash-line">
        <ThreadLink thread={need} />
        <ServerChip server={need.server} />
        <span className="dash-end badge approval">
          {t(kind === 'question' ? 'home.kindQuestion' : 'home.kindApproval')}
        </span>
      </div>
      {ended && (ended.left || isOver) && <EndedNote ended={ended} onClose={close} />}
      {approval && (
        <div className="need-question" inert={isOver}>
          <AnswerContext value={{ session, answer }}>
            <ApprovalCard key={approval.key} approval={approval} />
          </AnswerContext>
        </div>
      )}
    </article>
  );
}
