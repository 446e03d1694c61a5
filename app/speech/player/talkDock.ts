import { createStore, useStore } from '~/lib/store';

/** The thread whose talk panel is docked at the foot of other pages. */
export interface TalkDockTarget {
  session: string;
  title?: string;
  /** When the hands-free loop was asked for, in ms. */
  handsFree?: number;
  /** When dictation was asked for, in ms. */
  dictate?: number;
}

const talkDock = createStore<TalkDockTarget | null>(null);

export const openTalkDock = (target: TalkDockTarget) => talkDock.set(target);
export const closeTalkDock = () => talkDock.set(null);
export const useTalkDock = () => useStore(talkDock);
