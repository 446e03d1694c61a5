import * as v from 'valibot';
import { listen } from '~/core/device/bridge';
import { field, flag } from '~/lib/data/fields';

const launch = v.object({ shown: flag, headset: flag, dark: flag });

/** The phone's assistant key: whether the app was on screen, a headset was pressed, and the screen was dark. */
export const onAssistLaunch = (listener: (shown: boolean, headset: boolean, dark: boolean) => void) =>
  listen('Assist', 'assist', launch, ({ shown, headset, dark }) => listener(shown, headset, dark));

const pressedAt = field('at', v.fallback(v.number(), Date.now));

/** The hands-free key of the shell, with the time it was pressed. */
export const onHandsFreeKey = (listener: (at: number) => void) => listen('Screen', 'handsFree', pressedAt, listener);
