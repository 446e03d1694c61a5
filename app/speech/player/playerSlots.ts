import { type ComponentType, createContext, use, useEffect, useState } from 'react';
import type { ListenRequest } from '~/core/speech/listenRequest';
import { createStore, useStore } from '~/lib/store';

/** The element under a thread's composer that the speech bar draws into; null outside a thread or in a read-only one. */
export const ReplayBelowContext = createContext<HTMLElement | null>(null);

/**
 * Whether the player has been on screen since `when` became true, so that its tips could be read. While the user writes,
 * the text box takes its place.
 */
export function useSeenSince(when: boolean): boolean {
  const slot = use(ReplayBelowContext);
  const [isSeen, setSeen] = useState(false);
  useEffect(() => {
    if (!when || !slot) return;
    const sizes = new ResizeObserver(() => slot.offsetHeight > 0 && setSeen(true));
    sizes.observe(slot);
    return () => {
      sizes.disconnect();
      setSeen(false);
    };
  }, [when, slot]);
  return when && (isSeen || !slot);
}

/** The thread whose talk panel is docked at the foot of other pages. */
export interface TalkDockTarget {
  session: string;
  title?: string;
  /** How to start listening. */
  start?: ListenRequest;
}

export interface ThreadDockProps extends TalkDockTarget {
  onClose: () => void;
}

/** The component that shows a thread docked over another page. The root provides it, and it may be `lazy`. */
export const TalkDockContext = createContext<ComponentType<ThreadDockProps> | null>(null);

const talkDock = createStore<TalkDockTarget | null>(null);

export const openTalkDock = (target: TalkDockTarget) => talkDock.set(target);
export const closeTalkDock = () => talkDock.set(null);
export const useTalkDock = () => useStore(talkDock);
export const dockedThread = () => talkDock.get()?.session ?? '';
