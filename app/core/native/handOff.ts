import * as v from 'valibot';
import { callParsed, fireAndForget, once, registerNativePlugin, succeeds } from '~/core/device/bridge';
import { field, list, text } from '~/lib/data/fields';

const handOffTarget = v.object({
  id: v.string(),
  label: text,
  /** Opaque data from the shell, passed back unchanged. */
  share: v.optional(v.unknown()),
});

/** Another app or assistant that takes a text. */
export type HandOffTarget = v.InferOutput<typeof handOffTarget>;

interface HandOffPlugin {
  targets(): Promise<unknown>;
  handOff(request: { id: string; share: unknown; text: string }): Promise<unknown>;
  share(request: { text: string }): Promise<unknown>;
}

const plugin = registerNativePlugin<HandOffPlugin>('Assist');

/** Offers a text to the phone's other apps; false where the page has to do it itself. */
export const shareText = (text: string) => succeeds(() => plugin.share({ text }));

export const handOffTargets = once(() => callParsed([], field('targets', list(handOffTarget)), () => plugin.targets()));

/** Hands a text to another app. Fails when that app does not take it. */
export async function handOffTo({ id, share }: HandOffTarget, text: string): Promise<void> {
  await plugin.handOff({ id, share, text });
}

const selection = registerNativePlugin<{ inBubble(request: { on: boolean }): Promise<unknown> }>('SelectReply');

/** Tells the shell whether text in a message is selected, so it can offer to reply to it. */
export const setSelectionInBubble = (on: boolean) => fireAndForget(() => selection.inBubble({ on }));
