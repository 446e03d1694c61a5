/*
 * Puts tappable answers on the phone's own screen and routes a tap to where it belongs: an option
 * to its question, a suggested reply to `chips`. The labels are computed on each render, but the
 * effect shows them again only if their content changes.
 */
import { useEffect, useEffectEvent, useId } from 'react';
import { onChoiceTap, setNativeChoices } from '~/core/native/surfaces/caption';
import { optionNumber } from '~/core/thread/answers';
import type { Approval } from '~/core/thread/messageTypes';
import { noteVoiceSent } from '~/shell/start/screen/voiceContext';
import { withoutRecommended } from '~/speech/answers/matchLabel';
import { pickAnswer } from '~/speech/answers/spokenAnswers';
import type { VoiceChips } from '~/speech/dictation/deps';

interface ChoicesInput {
  question?: Approval;
  chips: VoiceChips;
  /** Nothing is offered for now. */
  paused: boolean;
  send: (text: string) => Promise<unknown>;
}

/** The options of a question that one tap can answer. */
function singleChoice(question: Approval | undefined) {
  const [first, second] = question?.questions ?? [];
  return first && !second && !first.multiSelect ? first.options : undefined;
}

/** Offers a question's options, or else the suggested replies, on the phone's own screen. */
export function useNativeChoices({ question, chips, paused, send }: ChoicesInput): void {
  const owner = useId();
  const options = singleChoice(question);
  const offered = options?.map(({ label }) => withoutRecommended(label)) ?? chips.offered();
  const labels = paused ? [] : offered;
  // `labels` can be a new array on each render, so the effect compares its text instead.
  const listKey = JSON.stringify(labels);

  const show = useEffectEvent(() => setNativeChoices(labels, owner));
  const choose = useEffectEvent((index: number, text: string) => {
    // A tap may come from a list that has since changed, so position and text must both match.
    if (labels[index] !== text) return;
    const option = options?.[index];
    if (!question || !option) return chips.send(text);
    noteVoiceSent();
    // If `pickAnswer` does not take the option, its label is sent as a message.
    if (!pickAnswer(question.key, 0, [optionNumber(option, index)])) send(text).catch(() => {});
  });
  useEffect(() => {
    if (listKey === '[]') return;
    show();
    const stopTaps = onChoiceTap(choose);
    return () => {
      stopTaps();
      setNativeChoices([], owner);
    };
  }, [listKey, owner]);
}
