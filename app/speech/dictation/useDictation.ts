import { useEffect, useEffectEvent, useLayoutEffect, useState } from 'react';
import type { ComposerText } from '~/composer/composerText';
import { usePageServer } from '~/core/net/pageServer';
import { type ListenRequest, takeListenRequest, takeOnce } from '~/core/speech/listenRequest';
import { useTranslate } from '~/i18n/runtime';
import { useStore } from '~/lib/store';
import { closeTalkDock } from '~/speech/player/playerSlots';
import { DictationController, type DictationState } from './DictationController';
import type { DictationOptions } from './deps';
import { deviceDeps } from './deps';
import { useCanDictate } from './dictationMode';

export interface DictationInputs extends Omit<DictationOptions, 'prompt' | 'server'> {
  /** What the system's own listening dialog asks, where the box has a placeholder of its own. */
  prompt?: string;
  /** A request to listen. Only one of the kind `assist` counts here. */
  start?: ListenRequest;
  /** Words handed over by another screen. They are placed once for each `at`. */
  carry?: { text: string; at: number };
}

export interface Dictation extends DictationState {
  /** Dictation is offered on this device. */
  can: boolean;
  /** The actions. The same object, with the same functions, for as long as the composer is mounted. */
  controller: DictationController;
}

/** The dictation of one composer, on the server of the page or thread around it. `box` must stay the same store while the component is mounted. */
export function useDictation(box: ComposerText, { start, carry, prompt, ...rest }: DictationInputs): Dictation {
  const t = useTranslate();
  const server = usePageServer();
  const options = { ...rest, server, prompt: prompt || t('composer.dictatePrompt') };
  const [controller] = useState(() => new DictationController(box, options, deviceDeps));
  const can = useCanDictate();

  useLayoutEffect(() => controller.setOptions(options));
  useEffect(() => controller.attach(), [controller]);
  useEffect(() => {
    if (!can || !takeListenRequest(start, 'assist')) return;
    // Over this page, it would hide whom the words are for.
    closeTalkDock();
    controller.listenOnLaunch(Boolean(start?.eyesFree), start?.at);
  }, [controller, can, start]);

  const carriedAt = carry?.at;
  // Back and a reload bring the same words again.
  const placeCarried = useEffectEvent(() => {
    if (carry?.text && takeOnce('mivora.carryTaken', carry.at)) controller.place(carry.text);
  });
  useEffect(() => {
    if (carriedAt === undefined) return;
    // After the other effects of this render, one of which puts the stored draft into the box.
    const timer = setTimeout(placeCarried);
    return () => clearTimeout(timer);
  }, [carriedAt]);

  return { ...useStore(controller.state), can, controller };
}
