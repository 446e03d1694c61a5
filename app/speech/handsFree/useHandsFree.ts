import { useEffect, useLayoutEffect, useState } from 'react';
import { onHandsFreeInterrupt, setHandsFreeControls } from '~/core/native/speech/handsFree';
import { currentLanguage } from '~/i18n/runtime';
import { useStore } from '~/lib/store';
import { deviceDeps } from '~/speech/dictation/controller/deviceDeps';
import type { HandsFreeInputs } from './deps';
import { HandsFreeLoop } from './HandsFreeLoop';
import { phraseListener } from './phraseListener';
import { awaitsReply, type HandsFreeState } from './state';

export interface HandsFree extends HandsFreeState {
  /** The actions. The same object, with the same functions, for as long as the composer is mounted. */
  loop: HandsFreeLoop;
}

/** The hands-free loop of one composer. It ends when the component goes away or its session changes. */
export function useHandsFree(inputs: HandsFreeInputs): HandsFree {
  const [loop] = useState(
    () => new HandsFreeLoop({ ...deviceDeps, listener: phraseListener, language: currentLanguage }, inputs),
  );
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
