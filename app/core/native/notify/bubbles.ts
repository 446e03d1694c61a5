import { useEffect } from 'react';
import { fireAndForget, isNative, once, refusalCode, registerNativePlugin, succeeds } from '~/core/device/bridge';
import { createStore, useStore } from '~/lib/store';
import { backgroundNotifyStatus } from './backgroundNotify';

interface BubblePlugin {
  openBubble(request: { session: string; title: string; room: boolean }): Promise<unknown>;
  closeBubble(request: { session: string }): Promise<unknown>;
  openInApp(request: { route?: string }): Promise<unknown>;
  openBubbleSettings(): Promise<unknown>;
}

const plugin = registerNativePlugin<BubblePlugin>('BackgroundNotify');

/** Whether threads can float as bubbles here. */
const bubblesFloat = createStore(false);
const askShell = once(async () => bubblesFloat.set((await backgroundNotifyStatus())?.bubblesFloat ?? false));

/** Shows a thread as a bubble; `room` for a chat with people. "not_allowed" when the phone has bubbles turned off. */
export async function openBubble(
  session: string,
  title: string,
  room = false,
): Promise<'ok' | 'not_allowed' | 'failed'> {
  if (!isNative()) return 'failed';
  try {
    await plugin.openBubble({ session, title, room });
    return 'ok';
  } catch (error) {
    return refusalCode(error) === 'not_allowed' ? 'not_allowed' : 'failed';
  }
}

export const closeBubble = (session: string) => fireAndForget(() => plugin.closeBubble({ session }));

/** From within a bubble: opens the full app, at a route when one is given. */
export const openInFullApp = (route?: string) => succeeds(() => plugin.openInApp(route === undefined ? {} : { route }));

export const openBubbleSettings = () => fireAndForget(() => plugin.openBubbleSettings());

/** Whether threads can open as bubbles; false until the shell responds. */
export function useBubblesAvailable(): boolean {
  useEffect(() => void askShell(), []);
  return useStore(bubblesFloat);
}
