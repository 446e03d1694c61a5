import { useEffect, useEffectEvent, useId, useState } from 'react';
import { flushSync } from 'react-dom';
import { useBoxFocus } from '~/composer/box/boxFocus';
import { findComposerBox, focusComposer } from '~/composer/composerBox';
import { textWithLive } from '~/composer/composerText';
import { useThreadRuntime } from '~/conversation/context/threadRuntime';
import type { Approval } from '~/core/model/messageTypes';
import {
  captionCaretOf,
  editCaption,
  onCaptionEdit,
  onCaptionTap,
  onChoiceTap,
  setNativeCaption,
  setNativeCaptionCount,
  setNativeChoices,
} from '~/core/native/surfaces/caption';
import { setNativeMicOn } from '~/core/native/surfaces/header';
import { optionNumber } from '~/core/thread/answers';
import { type Translate, useTranslate } from '~/i18n/runtime';
import { sleep } from '~/lib/time';
import { noteVoiceSent } from '~/shell/start/screen/voiceContext';
import { withoutRecommended } from '~/speech/answers/matchLabel';
import { hasQuestionForm, pickAnswer } from '~/speech/answers/spokenAnswers';
import type { VoiceChips } from '~/speech/dictation/deps';
import type { VoiceMachines } from './useVoiceMachines';

/** The box settles after its countdown is held. */
const tapToEditMs = 50;

/** What the voice check asks or is looking at, which replaces the box's text in the caption. */
function checkLine({ dictation: { check }, handsFree }: VoiceMachines, t: Translate): string {
  const offer = (tidy: string, gist: string) =>
    tidy ? t('composer.tidy.card', { tidy }) : t('composer.handsFree.didYouMean', { gist });
  if (handsFree.phase === 'checking') return handsFree.heard;
  if (handsFree.phase === 'confirming') return offer(handsFree.tidy, handsFree.gist);
  if (!check) return '';
  if (check.phase === 'checking') return check.words;
  return offer(check.phase === 'tidy' || check.phase === 'tidyAsking' ? check.tidy : '', check.gist);
}

/**
 * Mirrors the text box and the microphone on the phone's own screen, where the user can edit and send the text. Until there
 * is any, it shows what was `asked`.
 */
export function useNativeCaption(machines: VoiceMachines, asked: string): void {
  const { composer, send } = useThreadRuntime();
  const { text } = composer;
  const { isActive, sendIn, micOpen, holdCountdown } = machines;
  const [editing, setEditing] = useState(false);
  const isWriting = useBoxFocus();
  const on = isActive && (isWriting || micOpen || editing);
  const line = checkLine(machines, useTranslate());

  const isShown = on || line !== '' || asked !== '';
  useEffect(() => {
    if (!isShown) return;
    const show = () => setNativeCaption(line || (on && textWithLive(text)) || asked);
    show();
    const stops = [text.subscribe(show), text.live.subscribe(show)];
    return () => {
      for (const stop of stops) stop();
    };
  }, [text, isShown, on, line, asked]);
  useEffect(() => (isShown ? () => setNativeCaption('') : undefined), [isShown]);
  useEffect(() => {
    if (isShown) setNativeCaptionCount(on ? sendIn : 0);
  }, [isShown, on, sendIn]);

  const startEditing = useEffectEvent(async (shown: string, offset: number) => {
    holdCountdown();
    await sleep(tapToEditMs);
    const caret = captionCaretOf(text.get(), shown, offset);
    if (await editCaption(text.get(), caret)) return setEditing(true);
    focusComposer();
    findComposerBox()?.setSelectionRange(caret, caret);
  });
  useEffect(() => (on ? onCaptionTap(startEditing) : undefined), [on]);

  const sendBox = useEffectEvent(() => send());
  useEffect(() => {
    if (!editing) return;
    let sent = '';
    return onCaptionEdit((words, wantsSend, done) => {
      if (done) setEditing(false);
      // The end of the editing may be told by itself, with the words that were sent or without any.
      if (done && sent && ['', sent.trim()].includes(words.trim())) return;
      text.set(words);
      sent = wantsSend ? words : '';
      if (wantsSend) sendBox();
    });
  }, [text, editing]);

  const { dictation, handsFree } = machines;
  const isOpen = handsFree.micListening || (dictation.listening && !dictation.opening);
  useEffect(() => {
    if (!isOpen) return;
    setNativeMicOn(true);
    return () => setNativeMicOn(false);
  }, [isOpen]);
}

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

/**
 * Offers a question's options, or else the suggested replies, on the phone's own screen. Returns the question's words, which
 * must stand there, too.
 */
export function useNativeChoices({ question, chips, paused, send }: ChoicesInput): string {
  const owner = useId();
  const options = singleChoice(question);
  const offered = options?.map(({ label }) => withoutRecommended(label)) ?? chips.offered();
  const labels = paused ? [] : offered;
  const listKey = JSON.stringify(labels);

  const show = useEffectEvent(() => setNativeChoices(labels, owner));
  const choose = useEffectEvent((index: number, text: string) => {
    if (labels[index] !== text) return;
    const option = options?.[index];
    if (!question || !option) return chips.send(text);
    noteVoiceSent();
    if (hasQuestionForm(question.key)) pickAnswer(question.key, 0, [optionNumber(option, index)]);
    else send(text).catch(() => {});
  });
  useEffect(() => {
    if (listKey === '[]') return;
    show();
    // Drawn at once, as after a press in the page, so that the second tap of a double tap finds what is offered by then.
    const stopTaps = onChoiceTap((...tap) => flushSync(() => choose(...tap)));
    return () => {
      stopTaps();
      setNativeChoices([], owner);
    };
  }, [listKey, owner]);
  return (options && !paused && question?.questions[0]?.question) || '';
}
