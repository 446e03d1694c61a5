import * as v from 'valibot';
import { callParsed, fireAndForget, registerNativePlugin } from '~/core/device/bridge';
import { field, filledText, flag, maybe } from '~/lib/data/fields';
import { isPageVisible } from '~/lib/dom/visibility';

interface ScreenPlugin {
  kind(): Promise<unknown>;
  state(): Promise<unknown>;
  keepOn(request: { on: boolean }): Promise<unknown>;
  immersive(request: { on: boolean }): Promise<unknown>;
  displaySettings(): Promise<unknown>;
  off(request: { delay: number; key?: true }): Promise<unknown>;
}

const plugin = registerNativePlugin<ScreenPlugin>('Screen');

/** The kind of device that the shell runs on, null where it does not say. */
export const screenKind = () => callParsed(null, field('kind', filledText), () => plugin.kind());

const screenState = v.object({ on: maybe(v.boolean()), covered: flag });
const readState = () => callParsed(null, screenState, () => plugin.state());

export async function isScreenOff(): Promise<boolean> {
  const state = await readState();
  return state !== null && state.on !== true;
}

/** Whether the shell's black cover lies over the screen. */
export const isScreenCovered = async () => (await readState())?.covered === true;

/** Whether the user can't look at this page on the phone: the screen is off or covered, or another app is in front. */
export async function isScreenDark(): Promise<boolean> {
  // Asked first: the key for which this is called may bring the page to the front.
  const isHidden = !isPageVisible();
  const state = await readState();
  return state !== null && (isHidden || state.on !== true || state.covered);
}

/** Whether the screen is lit and shows only black. */
export async function isCoveredWhileOn(): Promise<boolean> {
  const state = await readState();
  return state?.covered === true && state.on !== false;
}

/** "setup" when the phone first needs a permission or a setting for it. */
export async function turnScreenOff(delay = 0, key = false): Promise<'off' | 'setup' | 'unsupported'> {
  const off = await callParsed(null, field('off', flag), () => plugin.off({ delay, ...(key && { key }) }));
  if (off === null) return 'unsupported';
  return off ? 'off' : 'setup';
}

let holders = 0;

/** Keeps the screen on while anyone holds it. Each holder calls once with true, and once with false when done. */
export function holdScreenOn(hold: boolean): void {
  const wasHeld = holders > 0;
  holders = Math.max(0, holders + (hold ? 1 : -1));
  const on = holders > 0;
  if (on !== wasHeld) fireAndForget(() => plugin.keepOn({ on }));
}

export const setImmersive = (on: boolean) => fireAndForget(() => plugin.immersive({ on }));
export const openDisplaySettings = () => fireAndForget(() => plugin.displaySettings());
