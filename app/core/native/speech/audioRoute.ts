import * as v from 'valibot';
import { callParsed, fireAndForget, registerNativePlugin } from '~/core/device/bridge';
import { field, flag, text } from '~/lib/data/fields';

const place = v.picklist(['phone', 'earbuds']);
type AudioPlace = v.InferOutput<typeof place>;

const route = v.object({
  mic: v.fallback(place, 'phone'),
  /** Another word than these two means that the phone decides. */
  speaker: text,
  /** The mic can move to the earbuds. */
  micSupported: flag,
  /** The earbuds' mic is connected. */
  headsetMic: flag,
  micName: text,
  outputName: text,
  /** "external" or a kind of Bluetooth device. */
  outputKind: text,
});

/** The phone's current microphone and output. */
export type AudioRouteState = v.InferOutput<typeof route>;

interface RoutePlugin {
  holdFocus(request: { on: boolean }): Promise<unknown>;
  get(): Promise<unknown>;
  set(route: { mic?: AudioPlace; speaker?: AudioPlace }): Promise<unknown>;
}

const plugin = registerNativePlugin<RoutePlugin>('AudioRoute');
const switcher = registerNativePlugin<{ open(): Promise<unknown> }>('OutputSwitcher');

/** Takes or releases audio focus, which pauses other apps. True while it is held. */
export const holdAudioFocus = (on: boolean) => callParsed(false, field('held', flag), () => plugin.holdFocus({ on }));

export const readAudioRoute = () => callParsed(null, route, () => plugin.get());

/** Moves the mic, the speaker or both. */
export const setAudioRoute = (to: { mic?: AudioPlace; speaker?: AudioPlace }) =>
  callParsed(null, route, () => plugin.set(to));

/** Opens the phone's own list of outputs. */
export const openOutputSwitcher = () => fireAndForget(() => switcher.open());
