import type { ListenRequest } from '~/core/speech/listenRequest';
import { createStore, useStore } from '~/lib/store';

/** The thread whose talk panel is docked at the foot of other pages. */
export interface TalkDockTarget {
  session: string;
  title?: string;
  /** How to start listening. */
  start?: ListenRequest;
}

const talkDock = createStore<TalkDockTarget | null>(null);

export const openTalkDock = (target: TalkDockTarget) => talkDock.set(target);
export const closeTalkDock = () => talkDock.set(null);
export const useTalkDock = () => useStore(talkDock);
