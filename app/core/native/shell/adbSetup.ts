import * as v from 'valibot';
import { callParsed, fireAndForget, isNative, listen, refusalCode, registerNativePlugin } from '~/core/device/bridge';
import { flag, text } from '~/lib/data/fields';

const setupState = v.object({
  stage: v.optional(v.picklist(['idle', 'waiting', 'code', 'reconnecting', 'running', 'done', 'failed']), 'idle'),
  applied: flag,
  /** The text of a failure, or "off". */
  detail: text,
});

/** The progress of the one-time setup for the phone's own server. */
export type AdbSetupState = v.InferOutput<typeof setupState>;

/** What the shell writes into its notifications meanwhile, by name. */
type AdbSetupTexts = Record<string, string>;

interface SetupPlugin {
  start(request: { texts: AdbSetupTexts }): Promise<unknown>;
  reapply(request: { texts: AdbSetupTexts }): Promise<unknown>;
  stop(): Promise<unknown>;
  state(): Promise<unknown>;
  open(request: { what: string }): Promise<unknown>;
}

const plugin = registerNativePlugin<SetupPlugin>('AdbSetup');

async function begin(ask: () => Promise<unknown>): Promise<AdbSetupState | 'permission' | null> {
  if (!isNative()) return null;
  try {
    return v.parse(setupState, await ask());
  } catch (error) {
    return refusalCode(error) === 'permission' ? 'permission' : null;
  }
}

/** Starts the setup; "permission" while Termux does not let this app run commands in it. */
export const startAdbSetup = (texts: AdbSetupTexts) => begin(() => plugin.start({ texts }));
export const reapplyAdbSetup = (texts: AdbSetupTexts) => begin(() => plugin.reapply({ texts }));
export const stopAdbSetup = () => fireAndForget(() => plugin.stop());

export const adbSetupState = () => callParsed(null, setupState, () => plugin.state());
export const onAdbSetupState = (listener: (state: AdbSetupState) => void) =>
  listen('AdbSetup', 'state', setupState, listener);

export const openAdbSetup = (what: 'about' | 'developer' | 'appinfo') => fireAndForget(() => plugin.open({ what }));
