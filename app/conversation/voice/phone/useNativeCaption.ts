/*
 * Shows the composer's text, or a line from the voice check, as a caption on the phone's own
 * screen, and feeds taps and edits there back into the composer. A tap runs `startEditing`, which
 * opens the phone's editor or falls back to the box. While `editing` holds, each edit is written
 * to the shared text, and may send it. Effect events let the effects read current values without
 * subscribing anew.
 */
import { useEffect, useEffectEvent, useState } from 'react';
import { useBoxFocus } from '~/composer/box/boxFocus';
import { findComposerBox, focusComposer } from '~/composer/composerBox';
import { shownText } from '~/composer/composerText';
import { useThreadRuntime } from '~/conversation/kit/runtime';
import type { VoiceMachines } from '~/conversation/voice/input/useVoiceMachines';
import {
  captionCaretOf,
  editCaption,
  onCaptionEdit,
  onCaptionTap,
  setNativeCaption,
  setNativeCaptionCount,
} from '~/core/native/surfaces/caption';
import { setNativeMicOn } from '~/core/native/surfaces/header';
import { type Translate, useTranslate } from '~/i18n/runtime';
import { sleep } from '~/lib/time';

/** The box settles after its countdown is held, and after its text is set. */
const tapToEditMs = 50;
const editToSendMs = 120;

/** What the voice check asks or is looking at, which replaces the box's text in the caption. */
function checkLine({ dictation: { check }, handsFree }: VoiceMachines, t: Translate): string {
  const offer = (tidy: string, gist: string) =>
    tidy ? t('composer.tidy.card', { tidy }) : t('composer.handsFree.didYouMean', { gist });
  // The hands-free phases come first, so they win over a dictation check.
  if (handsFree.phase === 'checking') return handsFree.heard;
  if (handsFree.phase === 'confirming') return offer(handsFree.tidy, handsFree.gist);
  if (!check) return '';
  if (check.phase === 'checking') return check.words;
  // Only the two tidy phases pass the tidied text. Any other passes an empty one, so that `offer`
  // asks about the gist.
  return offer(check.phase === 'tidy' || check.phase === 'tidyAsking' ? check.tidy : '', check.gist);
}

/** Mirrors the text box and the microphone on the phone's own screen, where the user can edit and send the text. */
export function useNativeCaption(machines: VoiceMachines): void {
  const { composer, send } = useThreadRuntime();
  const { text } = composer;
  const { isActive, sendIn, micOpen, holdCountdown } = machines;
  const [editing, setEditing] = useState(false);
  const isWriting = useBoxFocus();
  // `editing` counts too, so the caption stays up when the box has no focus and the microphone is
  // closed.
  const on = isActive && (isWriting || micOpen || editing);
  const line = checkLine(machines, useTranslate());

  const show = useEffectEvent(() => setNativeCaption(line || shownText(text)));
  const isShown = on || line !== '';
  // biome-ignore lint/correctness/useExhaustiveDependencies: a new line is shown too
  useEffect(() => {
    if (!isShown) return;
    show();
    const stops = [text.subscribe(show), text.live.subscribe(show)];
    return () => {
      for (const stop of stops) stop();
    };
  }, [text, isShown, line]);
  // Clearing has its own effect: in the one above, the cleanup would blank the caption on each
  // change of `line`.
  useEffect(() => (isShown ? () => setNativeCaption('') : undefined), [isShown]);
  useEffect(() => {
    if (on) setNativeCaptionCount(sendIn);
  }, [on, sendIn]);

  const startEditing = useEffectEvent(async (shown: string, offset: number) => {
    holdCountdown();
    await sleep(tapToEditMs);
    // Worked out after the wait, from the text as it is then. Both ways of editing below use it.
    const caret = captionCaretOf(text.get(), shown, offset);
    if (await editCaption(text.get(), caret)) return setEditing(true);
    focusComposer();
    findComposerBox()?.setSelectionRange(caret, caret);
  });
  useEffect(() => (on ? onCaptionTap(startEditing) : undefined), [on]);

  const sendBox = useEffectEvent(() => send());
  useEffect(() => {
    if (!editing) return;
    return onCaptionEdit((words, wantsSend, done) => {
      text.set(words);
      if (done) setEditing(false);
      // The timer outlives this effect, so an edit that is both `done` and to be sent still goes
      // out.
      if (wantsSend) setTimeout(sendBox, editToSendMs);
    });
  }, [text, editing]);

  const listening = machines.dictation.listening || machines.handsFree.phase === 'listening';
  useEffect(() => {
    if (!listening) return;
    setNativeMicOn(true);
    return () => setNativeMicOn(false);
  }, [listening]);
}
