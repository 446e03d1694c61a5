import { useEffect, useEffectEvent, useState } from 'react';
import { useAnswerer } from '~/conversation/questions/answerContext';
import { useAnswering } from '~/conversation/questions/useAnswering';
import type { Approval } from '~/core/thread/messageTypes';
import { useStore } from '~/lib/store';
import { registerQuestionForm } from '~/speech/answers/spokenAnswers';
import { AnswerDraft } from './AnswerDraft';
import { answersOf, isAnswered, isSingleChoice } from './picks';
import { useDictatedWords } from './useDictatedWords';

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
  const dictation = useDictatedWords(questions.length, (at, words) => isBusy() || draft.add(at, words));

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
    if (taken && final && draft.nextPart() < 0) send();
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
    listeningTo: dictation.question,
    micRefusal: dictation.refusal,
    listen(at: number) {
      if (!isBusy()) dictation.listen(at);
    },
    canDecline: Boolean(decline && approval.id),
    typeInstead: () => close(typeInsteadMessage, true),
    cancel: () => close(cancelMessage, false),
  };
}
