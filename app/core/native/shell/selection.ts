import { registerNativePlugin, tell } from '~/core/native/bridge';

const plugin = registerNativePlugin<{ inBubble(request: { on: boolean }): Promise<unknown> }>('SelectReply');

/** Tells the shell that text within a message is selected, or no longer: it then offers to reply to that text. */
export const setSelectionInBubble = (on: boolean) => tell(() => plugin.inBubble({ on }));
