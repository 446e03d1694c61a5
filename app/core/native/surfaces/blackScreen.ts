import * as v from 'valibot';
import { callParsed, fireAndForget, mirror, registerNativePlugin } from '~/core/device/bridge';
import { field, flag } from '~/lib/data/fields';

const switchNames = ['near', 'flat', 'face', 'tilt', 'ear', 'shush', 'shake', 'look'] as const;

/** What may turn the screen black, or light it, without a touch. */
export type SensorSwitches = Partial<Record<(typeof switchNames)[number], boolean>>;

const blackMode = v.picklist(['off', 'eyes-free', 'gentle']);
export type BlackMode = v.InferOutput<typeof blackMode>;

/** What the page tells the shell, so that it can decide when the screen may go black. */
interface BlackContext {
  speaking: boolean;
  following: boolean;
  detached: boolean;
  /** Milliseconds since the last scroll, -1 when there was none. */
  scrolledAgo: number;
  voiceSent: boolean;
  busy: boolean;
}

interface BlackScreenPlugin {
  powerBlack(request: { on?: boolean }): Promise<unknown>;
  sensorBlack(request: SensorSwitches): Promise<unknown>;
  autoBlack(request: { held: boolean }): Promise<unknown>;
  blackMode(request: { mode?: BlackMode }): Promise<unknown>;
  blackContext(request: BlackContext): Promise<unknown>;
}

const plugin = registerNativePlugin<BlackScreenPlugin>('Screen');

const powerState = v.object({ on: flag, allowed: flag });

/** Reads or sets whether the power button blacks out the screen instead of locking it. */
export const setPowerBlack = (on?: boolean) =>
  callParsed(null, powerState, () => plugin.powerBlack(on === undefined ? {} : { on }));

const sensorState = v.object({
  ...v.entriesFromList(switchNames, flag),
  /** What the phone offers. */
  proximity: flag,
  camera: flag,
  allowed: flag,
});

/** Changes the given switches, if any, and returns all of them. */
export const setSensorBlack = (switches: SensorSwitches = {}) =>
  callParsed(null, sensorState, () => plugin.sensorBlack(switches));

export const readBlackMode = () => callParsed(null, field('mode', blackMode), () => plugin.blackMode({}));
export const setBlackMode = (mode: BlackMode) => fireAndForget(() => plugin.blackMode({ mode }));

/** Keeps the shell from turning the screen black by itself. */
export const setAutoBlackHeld = (held: boolean) => fireAndForget(() => plugin.autoBlack({ held }));

const mirrorContext = mirror(
  ({ context }: { context: BlackContext; scrolledAt: number }) => plugin.blackContext(context),
  // The time since the last scroll always grows, so only a new scroll counts as a change.
  ({ context, scrolledAt }) => ({ ...context, scrolledAgo: 0, scrolledAt }),
);

export const setBlackContext = (context: BlackContext, scrolledAt: number) => mirrorContext({ context, scrolledAt });
