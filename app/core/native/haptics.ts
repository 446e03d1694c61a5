import { fireAndForget, isNative, registerNativePlugin } from '~/core/device/bridge';
import { storedFlag } from '~/lib/store';

const patterns = {
  reply: [40, 90, 40],
  ask: [130, 70, 45, 70, 130],
  mic: [22],
};

type Buzz = keyof typeof patterns;

interface HapticPlugin {
  tick(): Promise<unknown>;
  buzz(request: { kind: Buzz }): Promise<unknown>;
}

const plugin = registerNativePlugin<HapticPlugin>('Screen');

/** Vibrates, where the browser can: milliseconds on and off in turns. Before the first tap it only logs an error. */
function vibrate(pattern: number | number[]): void {
  const { navigator } = globalThis;
  if (navigator?.userActivation?.hasBeenActive !== false) navigator?.vibrate?.(pattern);
}

/** The phone's own short tick; nothing in a browser. */
export const screenTick = () => fireAndForget(() => plugin.tick());

/** A tick under the finger. A browser vibrates in its place. */
export function hapticTick(pattern: number | number[]): void {
  if (isNative()) plugin.tick().catch(() => vibrate(pattern));
  else vibrate(pattern);
}

/** Vibrates regardless of the user's setting; `buzz` respects it. */
const screenBuzz = (kind: Buzz) => fireAndForget(() => plugin.buzz({ kind }));

const buzzes = storedFlag('mivora.buzz', true);

/** Whether the device buzzes for replies, questions and the mic. */
export const buzzOn = () => buzzes.get();
export const setBuzzOn = (on: boolean) => buzzes.set(on);

export function buzz(kind: Buzz): void {
  if (!buzzOn()) return;
  if (isNative()) screenBuzz(kind);
  else vibrate(patterns[kind]);
}
