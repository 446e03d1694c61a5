import * as v from 'valibot';
import { field, flag, list, text } from '~/lib/data/fields';
import { callParsed, listen, once, registerNativePlugin, succeeds } from './bridge';

const handOffTarget = v.object({
  id: v.string(),
  label: text,
  /** Opaque data from the shell, passed back unchanged. */
  share: v.optional(v.unknown()),
});

/** Another app or assistant that takes a text. */
export type HandOffTarget = v.InferOutput<typeof handOffTarget>;

interface AssistPlugin {
  deviceName(): Promise<unknown>;
  targets(): Promise<unknown>;
  handOff(request: { id: string; share: unknown; text: string }): Promise<unknown>;
  share(request: { text: string }): Promise<unknown>;
}

const plugin = registerNativePlugin<AssistPlugin>('Assist');

/** The phone's own name, empty when it has none. */
export const assistDeviceName = () => callParsed('', field('name', text), () => plugin.deviceName());

/** Offers a text to the phone's other apps; false where the page has to do it itself. */
export const shareText = (text: string) => succeeds(() => plugin.share({ text }));

export const handOffTargets = once(() => callParsed([], field('targets', list(handOffTarget)), () => plugin.targets()));

/** Hands a text to another app. Fails when that app does not take it. */
export async function handOffTo({ id, share }: HandOffTarget, text: string): Promise<void> {
  await plugin.handOff({ id, share, text });
}

const launch = v.object({ shown: flag, headset: flag, dark: flag });

/** The phone's assistant key: whether the app was on screen, a headset was pressed, and the screen was dark. */
export const onAssistLaunch = (listener: (shown: boolean, headset: boolean, dark: boolean) => void) =>
  listen('Assist', 'assist', launch, ({ shown, headset, dark }) => listener(shown, headset, dark));

const pressedAt = field('at', v.fallback(v.number(), Date.now));

/** The hands-free key of the shell, with the time it was pressed. */
export const onHandsFreeKey = (listener: (at: number) => void) => listen('Screen', 'handsFree', pressedAt, listener);
