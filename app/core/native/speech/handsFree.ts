import { fireAndForget, listen, registerNativePlugin } from '~/core/device/bridge';
import { pageHook } from '~/core/native/pageHooks';
import { field, filledText } from '~/lib/data/fields';
import { setFakeHandler } from './fakeSpeech';

/** The shell's hands-free controls, in its notification and on a headset. */
export interface HandsFreeControls {
  session: string;
  on: boolean;
  /** A reply is being spoken that the user may interrupt. */
  interruptible: boolean;
}

const plugin = registerNativePlugin<{ setHandsFreeControls(controls: HandsFreeControls): Promise<unknown> }>('Speech');

export function setHandsFreeControls(session: string, on: boolean, interruptible: boolean): void {
  const controls = { session, on, interruptible };
  const fake = pageHook('__fakeSpeech');
  if (fake) fake.controls = controls;
  else fireAndForget(() => plugin.setHandsFreeControls(controls));
}

/** The user wants to interrupt the reply and talk. */
export const onHandsFreeInterrupt = (listener: (session: string) => void) =>
  setFakeHandler('interrupt', listener) ??
  listen('Speech', 'handsFreeInterrupt', field('session', filledText), listener);
