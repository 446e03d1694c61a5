import * as v from 'valibot';
import { callParsed, fireAndForget, registerNativePlugin } from '~/core/device/bridge';
import { flag, list, text } from '~/lib/data/fields';

interface HandoffPlugin {
  state(): Promise<unknown>;
  setTarget(request: { target: string }): Promise<unknown>;
  openAccess(): Promise<unknown>;
}

const plugin = registerNativePlugin<HandoffPlugin>('Handoff');

const state = v.object({
  /** The package of the chosen app, empty for whichever plays. */
  target: text,
  apps: list(v.object({ package: v.string(), label: text })),
  /** The phone lets this app see what others play. */
  access: flag,
});

/** The music app of the phone that the radio hands over to. */
export const handoffState = () => callParsed(null, state, () => plugin.state());
/** Rejects with what the phone says against it. */
export const setHandoffTarget = (target: string) => plugin.setTarget({ target });
export const openHandoffAccess = () => fireAndForget(() => plugin.openAccess());
