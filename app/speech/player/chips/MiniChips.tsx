/*
 * Shows one-tap answers to the thread being read aloud, sends the one picked and tells how that
 * went. MiniChips builds the chips from the open question or the suggested replies and gives their
 * key to useChipAnswer, which remembers the answered key so that this set stays hidden. A toast
 * for a sent message or an accepted answer takes the place of the row, while a failure shows above
 * it. Replies that stand in for the offered ones are held in local state under the same key, so a
 * new set from the server discards them.
 */
import { useState } from 'react';
import { openWhenShown } from '~/composer/composerBox';
import type { SpeechNow } from '~/core/api/speech/speech';
import { errorText } from '~/core/model/apiError';
import { threadPath } from '~/core/net/links/threadLinks';
import { boxOf } from '~/core/sessions/drafts/box';
import { useAskedNow } from '~/core/sessions/reads/answered';
import { readRefusal } from '~/core/sessions/sends/replyOutcome';
import { addSend, dropFailed } from '~/core/sessions/sends/sends';
import { answerQuestion } from '~/core/thread/answers';
import { deliver } from '~/core/thread/deliver';
import { takeBackUnseen } from '~/core/thread/takeBack';
import { useTranslate } from '~/i18n/runtime';
import { useTimedState } from '~/lib/clock';
import { useRootClass } from '~/lib/dom/classNames';
import { useFollow } from '~/shell/notices/useFollow';
import { Button } from '~/shell/ui/Button';
import { Toast } from '~/shell/ui/feedback/Toast';
import { useOpenThread } from '~/speech/player/useShownReply';
import { useSpeech } from '~/speech/store/useSpeech';
import { ChipMenu, menuPatterns } from './ChipMenu';
import { type AnswerChip, answerChips, ChipRow, chipSetKey, questionWords } from './ChipRow';
import { usePatterns } from './patterns';
import './miniChips.css';

const undoMs = 5_000;
const saidMs = 3_000;

/**
 * Sends a chip's answer to the server that reads the thread, and keeps what there is to say about it. `set` names the
 * chips on offer, if any; once answered they count as used, also after an undo, until others are offered.
 */
function useChipAnswer(set: string | undefined) {
  const t = useTranslate();
  const server = useSpeech(({ now }) => now?.server) ?? '';
  const title = useSpeech(({ now }) => now?.title);
  const follow = useFollow();
  const [usedSet, setUsedSet] = useState<string>();
  // Done during render, so a new set is not hidden for a frame by the old mark. An undefined `set`
  // leaves the mark alone: chips that vanish and come back unchanged still count as used.
  if (set && usedSet && set !== usedSet) setUsedSet(undefined);
  const [sent, setSent] = useTimedState<{ session: string; id: string; text: string; server: string }>(undoMs);
  const [said, say] = useTimedState<string>(saidMs);
  const [failure, showFailure] = useState<string>();

  const answer = async (session: string, { label, option, fromChip }: AnswerChip) => {
    const followed = follow();
    /** The chips are offered again, unless the server may have the answer. */
    const fail = (why: string, text: string, isOffered = true) => {
      // Clearing the mark brings the row back. When the outcome is unknown it stays, since a
      // second tap might send the same answer twice.
      if (isOffered) setUsedSet(undefined);
      showFailure(text);
      followed.tellIfLeft({
        text: t('thread.notSentTo', { title: title || t('speech.recentUntitled'), why }),
        failed: true,
        path: threadPath(session),
      });
    };
    const failSending = (why: string, isUnknown: boolean) =>
      isUnknown ? fail(why, t('thread.maybeSent'), false) : fail(why, t('speech.answerFailed', { why }));
    // Marked before the request goes out, which hides the chips while it is under way.
    setUsedSet(set);
    showFailure(undefined);
    // A chip without an option is sent as an ordinary message, which can be undone. An option goes
    // through answerQuestion and gets only a short confirmation.
    if (!option) {
      const id = addSend(session, { text: label, fromChip });
      try {
        await deliver(session, id, { server });
        // The server is kept with the message, so an undo goes to where it was sent even if
        // another thread is being read by then.
        setSent({ session, id, text: label, server });
      } catch (error) {
        const { error: why, unanswered, untaken } = readRefusal(error);
        // The chip is offered again in place of a message that was refused.
        if (!unanswered && !untaken) dropFailed(session, id);
        failSending(why, Boolean(unanswered || untaken));
      }
      return;
    }
    // An error with `next` undefined is treated as a failed send, and `unanswered` decides whether
    // the chips return. With any other `next` the error text is shown as it is and the mark is
    // cleared.
    const { error, next, unanswered = false } = await answerQuestion(session, option.asked, option.answer, server);
    if (!error) say(t('speech.answered', { label }));
    else if (next === undefined) failSending(error, unanswered);
    else fail(error, error);
  };

  const undo = () => {
    if (!sent) return;
    // Closes the toast at once. `sent` is still this render's value, so its fields can be read
    // afterwards. The used mark is left alone, which keeps the chips hidden after an undo.
    setSent();
    const { session, id, text: label, server } = sent;
    const followed = follow();
    takeBackUnseen(session, id, server).catch((error) => {
      const text = t('composer.chipUndoFailed', { why: errorText(error) });
      showFailure(text);
      const news = t('common.labelled', { label, value: text });
      followed.tellIfLeft({ text: news, failed: true, path: threadPath(session) });
    });
  };

  return {
    used: set !== undefined && set === usedSet,
    sent,
    said,
    failure,
    closeFailure: () => showFailure(undefined),
    answer,
    undo,
  };
}

interface MiniChipsProps {
  /** The thread being read aloud. */
  session: string | undefined;
  /** That thread is not the one on screen. */
  live: boolean;
  /** They show above the text box of another thread, and must not seem to belong to that. */
  overThread: boolean;
  answers: SpeechNow['answers'];
}

/** One-tap answers to the reply being read, without opening its thread. */
export function MiniChips({ session, live, overThread, answers: given }: MiniChipsProps) {
  const t = useTranslate();
  const title = useSpeech(({ now }) => now?.title);
  const openThread = useOpenThread();
  const asks = useAskedNow(session ?? '', given?.approval ?? null);
  // Once `asks` is null, answerChips falls back to the suggested replies.
  const answers = given && { ...given, approval: asks };
  const patterns = menuPatterns(usePatterns(session, Boolean(session) && live));

  const offered = answerChips(answers);
  const offeredSet = chipSetKey(session, offered);
  // An empty set has a key too, such as '["a",null,[]]' for session "a". Passing undefined instead
  // keeps an empty moment from counting as a new offer and clearing the used mark.
  const { used, sent, said, failure, closeFailure, answer, undo } = useChipAnswer(
    session && offered.length > 0 ? offeredSet : undefined,
  );
  // The hold menu and the other answers belong to the server's set, and go with it.
  const [local, setLocal] = useState<{ of: string; held?: AnswerChip; others?: AnswerChip[] }>({ of: offeredSet });
  if (local.of !== offeredSet) setLocal({ of: offeredSet });
  const { held, others } = local;
  // Without a chip this closes the menu and keeps the other answers. showOthers closes it too, and
  // without labels it returns to the server's set.
  const hold = (chip?: AnswerChip) => setLocal({ ...local, held: chip });
  const showOthers = (labels?: string[]) => setLocal({ of: offeredSet, others: labels?.map((label) => ({ label })) });
  const chips = others ?? offered;
  const asked = answers?.approval;
  // This hook has to stay above the early returns, because React needs the same hooks in the same
  // order on each render.
  useRootClass('chips-docked', live && !used && (chips.length > 0 || Boolean(asked)));

  // Checked before `live`, so the undo stays on offer for its full time even when the reading
  // moves on.
  if (sent) {
    return (
      <Toast testId="mini-chip-undo" undoTestId="mini-chip-undo-key" onUndo={undo}>
        {t('composer.chipSent', { text: sent.text })}
      </Toast>
    );
  }
  if (said) return <Toast testId="mini-chips-said">{said}</Toast>;
  const failed = failure && (
    <Toast failed testId="mini-chips-said" onDismiss={closeFailure}>
      {failure}
    </Toast>
  );
  if (!session || !live || used) return failed;

  const words = asked && questionWords(asked);
  const whose = overThread && title && <p className="hint mini-chips-of">{title}</p>;
  // A question that one tap cannot answer, for example one with multiple selection, gets a single
  // button that opens its thread.
  if (asked && chips.length === 0) {
    const needsYou = t('notice.needsYou');
    return (
      <>
        {failed}
        {whose}
        <div className="mini-chips">
          <div className="mini-chips-row folded">
            <Button
              className="mini-chip option"
              data-testid="mini-chips-question"
              title={t('speech.openConversation')}
              onClick={() => openThread(session, title ?? '')}
            >
              {words ? t('common.labelled', { label: needsYou, value: words }) : needsYou}
            </Button>
          </div>
        </div>
      </>
    );
  }
  if (chips.length === 0) return failed;

  const pick = (chip: AnswerChip) => {
    hold();
    void answer(session, chip);
  };
  // Adds the label to the thread's draft instead of sending it, then opens the thread.
  const edit = ({ label }: AnswerChip) => {
    hold();
    const box = boxOf(session);
    box.change(box.draftId(), ({ words, files }) => {
      const lines = words.trim();
      // The line breaks on both sides make this match whole lines only: a draft of "Yes please"
      // does not count as holding "Yes", so the result is "Yes please\nYes". In an empty draft the
      // trim leaves just "Yes".
      const isThere = `\n${lines}\n`.includes(`\n${label}\n`);
      return { words: isThere ? words : `${lines}\n${label}`.trim(), files };
    });
    openWhenShown(session);
    openThread(session, '');
  };

  if (held) {
    return (
      <ChipMenu
        session={session}
        text={held.label}
        patterns={patterns}
        onEdit={() => edit(held)}
        onRewritten={(label) => pick({ ...held, label })}
        onReplies={showOthers}
        onClose={() => hold()}
      />
    );
  }
  // The key follows the chips shown, so switching to other answers or back mounts a new row,
  // folded again. With no patterns there is nothing for the menu to offer, and a hold goes
  // straight to editing.
  return (
    <>
      {failed}
      {whose}
      {words && <p className="mini-chips-words">{words}</p>}
      <ChipRow
        key={chipSetKey(session, chips)}
        of={chipSetKey(session, chips)}
        chips={chips}
        onPick={pick}
        onHold={patterns.length > 0 ? hold : edit}
        onBack={others && (() => showOthers())}
      />
    </>
  );
}
