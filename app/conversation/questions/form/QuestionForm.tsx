import { useEffect, useRef, useState } from 'react';
import { useAnswerer } from '~/conversation/questions/answerContext';
import { useReadingMatch } from '~/conversation/questions/readingMatch';
import { reportAskPart } from '~/core/api/conversations/questions';
import type { Approval } from '~/core/model/messageTypes';
import { type Pick, questionSetKey } from '~/core/thread/answers';
import { useTranslate } from '~/i18n/runtime';
import { useRootClass } from '~/lib/dom/classNames';
import { scrollMotion } from '~/lib/dom/layout';
import { isTextFieldFocused } from '~/shell/gestures/keyboard';
import { pageSelector } from '~/shell/pageSelectors';
import { GrantKeys } from '~/shell/ui/GrantKeys';
import { Key } from '~/shell/ui/Key';
import { Note } from '~/shell/ui/Note';
import { isAnswered, isSingleChoice } from './AnswerDraft';
import type { OwnWordsProps } from './OwnWords';
import { QuestionGroup } from './QuestionGroup';
import { useQuestionForm } from './useQuestionForm';

/** Brings a question to the top of what it scrolls in. */
function scrollToTop(question: Element): void {
  const area = question.closest(pageSelector.questionDock);
  const grip = area?.querySelector(':scope > .grip')?.clientHeight ?? 0;
  const top = question.getBoundingClientRect().top - (area?.getBoundingClientRect().top ?? 0) - grip;
  (area ?? window).scrollBy({ top, behavior: scrollMotion() });
}

/**
 * Leads the user to the next question of a set once the one before is answered, and reports that to the server. A question that
 * may get more of an answer stays in sight: one with several options, and one that the user is writing an answer to.
 */
function useNextQuestion({ questions, tool_use_id: toolUse }: Approval, picks: Pick[]) {
  const { session } = useAnswerer();
  const group = useRef<HTMLDivElement>(null);
  const furthest = useRef(0);
  const next = picks.findIndex((pick) => !isAnswered(pick));
  const mayGoOn = Boolean(questions[next - 1]?.multiSelect);
  useEffect(() => {
    if (!toolUse || next <= furthest.current) return;
    furthest.current = next;
    const reached = group.current?.querySelectorAll('.question')[next];
    if (reached && !mayGoOn && !isTextFieldFocused()) scrollToTop(reached);
    void reportAskPart(session, toolUse, next);
  }, [toolUse, next, mayGoOn, session]);
  return group;
}

function OpenForm({ approval }: { approval: Approval }) {
  const t = useTranslate();
  const form = useQuestionForm(approval);
  const { questions } = approval;
  const { picks, busy, error } = form;
  const group = useNextQuestion(approval, picks);
  const reading = useReadingMatch(questions);
  // On a small screen the player gives way to the user's own words as it does to a message. If it came back while they
  // press an option or Send, that would move away from under the finger.
  const [isWriting, setWriting] = useState(false);
  useRootClass('answer-focus', isWriting);

  const sendsByItself = isSingleChoice(questions) && !picks[0]?.other.trim();
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: only notes where the focus is
    <div
      ref={group}
      className={busy ? 'question-form busy' : 'question-form'}
      onFocus={() => isTextFieldFocused() && setWriting(true)}
      onBlur={({ currentTarget, relatedTarget }) => currentTarget.contains(relatedTarget) || setWriting(false)}
    >
      {questions.length === 0 && <p className="hint">{t('thread.questionOffScreen')}</p>}
      {questions.map((question, at) => (
        <QuestionGroup
          // biome-ignore lint/suspicious/noArrayIndexKey: the order of the questions is what identifies them
          key={at}
          question={question}
          pick={picks[at] as Pick}
          busy={busy}
          sendsAtOnce={isSingleChoice(questions)}
          reading={reading?.q === at ? (reading.option ?? 'question') : undefined}
          onTap={(option) => form.tap(at, option)}
          onWrite={(words) => form.write(at, words)}
          onEnter={form.send}
          box={form.boxes[at] as OwnWordsProps['box']}
          listening={form.listeningTo === at}
          onListen={() => form.listen(at)}
        />
      ))}
      {error && <Note failed>{error}</Note>}
      {form.isWriting && <Note>{t('composer.handsFree.writing')}</Note>}
      {form.micRefusal}
      <div className="question-keys">
        {form.canDecline && (
          <GrantKeys of={approval.key} className="decline-keys" busy={busy}>
            <Key look="quiet" data-testid="question-cancel" onClick={form.cancel}>
              {t('thread.cancelQuestion')}
            </Key>
            <Key look="quiet" data-testid="question-type" onClick={form.typeInstead}>
              {t('thread.typeInstead')}
            </Key>
          </GrantKeys>
        )}
        {questions.length > 0 && !sendsByItself && (
          <Key
            look="primary"
            className="send-answer"
            data-rail-stays
            busy={busy}
            disabled={!form.canSend}
            onClick={form.send}
          >
            {t(busy ? 'thread.sendingAnswer' : 'thread.send')}
          </Key>
        )}
      </div>
    </div>
  );
}

/** The form for a question set. A new approval starts with a new form, even if its questions are the same. */
export const QuestionForm = ({ approval }: { approval: Approval }) => (
  <OpenForm key={`${approval.key} ${questionSetKey(approval.questions)}`} approval={approval} />
);
