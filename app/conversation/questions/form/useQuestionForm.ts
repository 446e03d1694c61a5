import { createRef, useEffect, useEffectEvent, useRef, useState } from 'react';
import { useAnswerer, useAnswering } from '~/conversation/questions/answerContext';
import { claimMic } from '~/core/device/oneMic';
import type { Approval } from '~/core/model/messageTypes';
import { serverOf } from '~/core/net/routing/threadServers';
import { beginSpoken } from '~/core/thread/answers';
import { loadWithTexts } from '~/lib/async/lazyPart';
import { createStore, useStore } from '~/lib/store';
import { useMicRefusal } from '~/shell/controls/mic/useMicRefusal';
import { registerQuestionForm } from '~/speech/answers/spokenAnswers';
import { currentDictationMode } from '~/speech/dictation/dictationMode';
import { phraseListener } from '~/speech/dictation/mic/phraseListener';
import { AnswerDraft, answersOf, isAnswered, isSingleChoice } from './AnswerDraft';

const nowhere = -1;
/** An answer may have pauses. */
const settleMs = 2_000;

/** Listens for the user's own words, for one of these questions at a time. */
function useDictatedWords(questions: Approval['questions'], onHeard: (question: number, words: string) => void) {
  const [listening] = useState(() => createStore(nowhere));
  const hasMic = useRef<ReturnType<typeof claimMic>>(undefined);
  const [isWriting, setWriting] = useState(false);
  const [boxes] = useState(() => questions.map(() => createRef<HTMLTextAreaElement>()));
  const refusal = useMicRefusal();
  const { session } = useAnswerer();
  useEffect(
    () => () => {
      if (hasMic.current?.()) phraseListener.stop();
    },
    [],
  );

  const hear = async (question: number) => {
    const startedAt = Date.now();
    const chips = questions[question]?.options.map(({ label }) => label) ?? [];
    hasMic.current = claimMic(phraseListener.stop);
    // It comes while the user speaks. Without it, no word may be lost.
    const reader = loadWithTexts(() => import('./ownAnswer')).catch(() => undefined);
    listening.set(question);
    const belongsHere = beginSpoken(session, questions);
    const unsubscribe = phraseListener.onClosed(() => setWriting(true));
    const { text, error } = await phraseListener.listen({ chime: true, server: serverOf(session), settleMs });
    unsubscribe();
    setWriting(false);
    listening.set(nowhere);
    refusal.noteError(error);
    const words = (await reader)?.ownAnswer(text, startedAt, chips) ?? text;
    if (belongsHere(words) && words) onHeard(question, words);
  };
  return {
    /** For each question's text box. */
    boxes,
    /** The question that is listened for. */
    question: useStore(listening),
    /** The microphone is closed, and the words are being written down. */
    isWriting,
    /** Says why the microphone doesn't open, when it is refused. */
    refusal: refusal.line,
    /** Returns whether it started, which it does not while another question has the microphone. */
    listen(question: number): boolean {
      if (listening.get() !== nowhere) return false;
      // The keyboard's own mic key needs only the caret in the box.
      if (currentDictationMode() === 'keyboard') boxes[question]?.current?.focus();
      else void hear(question);
      return true;
    },
  };
}

// The agent reads these: they stay English whatever the user's language is.
const typeInsteadMessage =
  'The user will answer this in their own words, in their next message. End your turn now and wait for it.';
const cancelMessage =
  'The user closed this question from the phone without answering. Do not ask it again; carry on without it, or ask in a plain message if you must.';

/** The state and the actions of a question form. */
export function useQuestionForm(approval: Approval) {
  const { key, questions } = approval;
  const { session, answer, decline } = useAnswerer();
  const { busy, isBusy, error, run } = useAnswering(key);
  const [draft] = useState(() => new AnswerDraft(session, questions));
  const picks = useStore(draft.picks);
  useEffect(() => draft.follow(), [draft]);
  const dictation = useDictatedWords(questions, (at, words) => draft.add(at, words));

  const send = () => {
    if (!draft.isComplete()) return;
    void run(async () => {
      const result = await answer(approval, answersOf(draft.picks.get()));
      if (result.error) draft.reopenLast();
      return result;
    });
  };
  const close = (message: string, typeInstead: boolean) => {
    if (decline) void run(() => decline(approval, message, typeInstead));
  };

  const speak = useEffectEvent((take: () => boolean, final = true) => {
    const taken = !isBusy() && take();
    if (taken && final && draft.isSettled()) send();
    return taken;
  });
  const listen = useEffectEvent(() => {
    const at = draft.nextOwn();
    return at >= 0 && !isBusy() && dictation.listen(at);
  });
  const isEmpty = questions.length === 0;
  useEffect(() => {
    if (isEmpty) return;
    return registerQuestionForm(key, {
      nextPart: () => draft.nextPart(),
      pick: (at, options) => speak(() => draft.pick(at, options)),
      own: (at, words, final) => speak(() => draft.own(at, words, final), final),
      listen: () => listen(),
    });
  }, [key, draft, isEmpty]);

  return {
    picks,
    busy,
    error,
    canSend: picks.every(isAnswered),
    send,
    tap(at: number, option: number) {
      if (isBusy()) return;
      draft.tap(at, option);
      if (isSingleChoice(questions)) send();
    },
    write(at: number, words: string) {
      if (!isBusy()) draft.write(at, words);
    },
    boxes: dictation.boxes,
    listeningTo: dictation.isWriting ? nowhere : dictation.question,
    isWriting: dictation.isWriting,
    micRefusal: dictation.refusal,
    listen(at: number) {
      if (!isBusy()) dictation.listen(at);
    },
    canDecline: Boolean(decline && approval.id),
    typeInstead: () => close(typeInsteadMessage, true),
    cancel: () => close(cancelMessage, false),
  };
}
