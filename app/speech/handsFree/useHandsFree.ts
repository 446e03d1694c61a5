import { useEffect, useLayoutEffect, useState } from 'react';
import { onHandsFreeInterrupt, setHandsFreeControls } from '~/core/native/speech/handsFree';
import { isRefused } from '~/core/native/speech/listen';
import { usePageServer } from '~/core/net/pageServer';
import { currentLanguage, type Translate } from '~/i18n/runtime';
import { useStore } from '~/lib/store';
import { deviceDeps } from '~/speech/dictation/deps';
import { phraseListener } from '~/speech/dictation/mic/phraseListener';
import { justBegunMs } from '~/speech/store/lastHeard';
import { speech } from '~/speech/store/speech';
import { HandsFreeLoop } from './HandsFreeLoop';
import type { HandsFreeDeps, HandsFreeInputs } from './LoopContext';
import { awaitsReply, type HandsFreeState, notices } from './state';

export interface HandsFree extends HandsFreeState {
  /** The actions. The same object, with the same functions, for as long as the composer is mounted. */
  loop: HandsFreeLoop;
}

const loopDeps: HandsFreeDeps = {
  ...deviceDeps,
  listener: phraseListener,
  language: currentLanguage,
  wasReading(at) {
    const { now, nowAskedAt } = speech.state.get();
    // The page asks the server as soon as it hears of a reading. Only a replay may begin anywhere in its reply.
    return !now?.replay && (nowAskedAt <= at || speech.wasHeard(at + justBegunMs));
  },
  async stopReading() {
    if (!(await speech.ctl('stop'))) throw new Error('The reading goes on');
  },
};

/**
 * The hands-free loop of one composer, on the server of the page or thread around it. It ends when the component goes away
 * or its session changes.
 */
export function useHandsFree(given: Omit<HandsFreeInputs, 'server'>): HandsFree {
  const inputs = { ...given, server: usePageServer() };
  const [loop] = useState(() => new HandsFreeLoop(loopDeps, inputs));
  const state = useStore(loop.state);
  const { session = '' } = inputs;
  const { on, phase } = state;
  const interruptible = awaitsReply(phase) && inputs.speechHere && inputs.onInterrupt !== undefined;

  useLayoutEffect(() => loop.setInputs(inputs));
  useEffect(() => setHandsFreeControls(session, on, interruptible), [session, on, interruptible]);
  useEffect(() => {
    if (!on) return;
    return onHandsFreeInterrupt((asked) => {
      if (asked === session && awaitsReply(loop.state.get().phase)) loop.interrupt();
    });
  }, [loop, session, on]);
  useEffect(() => deviceDeps.onPageEnd(() => loop.close()), [loop]);
  useEffect(
    () => () => {
      loop.close();
      setHandsFreeControls(session, false, false);
    },
    [loop, session],
  );

  return { ...state, loop };
}

function listeningText({ notice, micListening, isWriting, asking, chipsUp }: HandsFreeState, t: Translate): string {
  if (notice && notice !== 'quiet') return t(notices[notice].text);
  if (isWriting) return t('composer.handsFree.writing');
  if (!micListening) return t('composer.handsFree.opening');
  if (asking) return t('composer.handsFree.answerByVoice');
  return chipsUp ? t('composer.handsFree.chipsByVoice') : '';
}

/** What the loop has to tell the user now, or how it ended; empty when there is nothing. */
export function handsFreeText(state: HandsFreeState, t: Translate): string {
  const { on, phase, notice, error, isWriting, heard, gist, tidy, picking, held } = state;
  if (!on && notice) return t(notices[notice].text);
  if (!on && isRefused(error)) return t('composer.micRefused');
  if (!on) return error ? t('composer.handsFreeCouldNot') : '';
  switch (phase) {
    case 'listening':
      return listeningText(state, t);
    case 'checking':
      return t('composer.handsFree.checking', { words: heard });
    case 'confirming':
      if (notice === 'notWritten') return t(notices[notice].text);
      return tidy ? t('composer.tidy.sendThis', { tidy }) : t('composer.handsFree.didYouMean', { gist });
    case 'countdown':
      if (notice) return t(notices[notice].text);
      if (isWriting) return t('composer.handsFree.writing');
      if (held) return t('composer.handsFree.idle');
      return picking && t('composer.handsFree.picking', { choice: picking });
    case 'idle':
      return notice === 'quiet' ? t('composer.handsFree.quiet') : '';
    default:
      return notice === 'answeredElsewhere' ? t(notices[notice].text) : '';
  }
}
