import { type ComponentType, createContext } from 'react';
import type { TalkDockTarget } from './talkDock';

export interface ThreadDockProps extends TalkDockTarget {
  onClose: () => void;
}

/** The component that shows a thread docked over another page. The root provides it, and it may be `lazy`. */
export const TalkDockContext = createContext<ComponentType<ThreadDockProps> | null>(null);
