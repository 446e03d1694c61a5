import { useEffect, useEffectEvent } from 'react';
import { focusComposer } from '~/composer/composerBox';
import { useThreadRuntime } from '~/conversation/kit/runtime';
import { takeListenRequest } from '~/core/speech/listenRequest';
import type { Approval } from '~/core/thread/messageTypes';
import type { TextKey } from '~/i18n/runtime';
import { useTimedState } from '~/lib/clock';
import { listenForQuestion } from '~/speech/answers/spokenAnswers';
import { currentDictationMode } from '~/speech/dictation/dictationMode';
import { onHandsFreeHold } from './handsFreeHold';
import type { VoiceMachines } from './useVoiceMachines';

const noteMs = 3_500;

/** What a tap and a hold on the mic key do. Also acts on a launch's request to listen, and on an early press. */
export function useMicPresses(machines: VoiceMachines, question: Approval | undefined) {
  const { dictation, handsFree, phoneMic, isActive } = machines;
  const { voice, options } = useThreadRuntime();
  const { start } = options;
  const { controller, listening, can } = dictation;
  const { loop, on } = handsFree;
  const { borrow, isKnown, ask } = phoneMic;
  const [note, showNote] = useTimedState<TextKey>(noteMs);

  const tap = () => {
    if (borrow) void ask();
    else if (on) loop.tap();
    else if (listening) controller.stop();
    else if (question) {
      if (!listenForQuestion(question.key)) showNote('composer.holdForHandsFree');
    } else if (currentDictationMode() === 'keyboard') {
      focusComposer();
      showNote('composer.useKeyboardMic');
    } else controller.listen();
  };
  const toggleHandsFree = () => {
    if (!borrow) loop.toggle();
  };

  useEffect(() => (isActive ? onHandsFreeHold(() => voice.press('toggleHandsFree')) : undefined), [voice, isActive]);

  const actOnRequests = useEffectEvent(() => {
    const early = voice.earlyPress.get();
    voice.earlyPress.set(null);
    if (early) ({ tap, toggleHandsFree })[early]();
    if (takeListenRequest(start, 'handsFree')) {
      loop.start();
      if (start?.awaitsReply) loop.sent();
    }
    if (can && !borrow && takeListenRequest(start, 'dictate')) tap();
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: each of these can make a request possible
  useEffect(() => {
    if (!isKnown) return;
    // Deferred, since development mode unmounts a new component once, and that would end what was started.
    const timer = setTimeout(actOnRequests);
    return () => clearTimeout(timer);
  }, [can, isKnown, start?.at]);

  return { tap, toggleHandsFree, note };
}
