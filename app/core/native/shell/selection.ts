import { fireAndForget, registerNativePlugin } from '~/core/native/bridge';

const plugin = registerNativePlugin<{ inBubble(request: { on: boolean }): Promise<unknown> }>('SelectReply');

/** Tells the shell whether text in a message is selected, so it can offer to reply to it. */
export const setSelectionInBubble = (on: boolean) => fireAndForget(() => plugin.inBubble({ on }));
