import { createContext, type ReactNode } from 'react';
import type { LazyPart } from '~/lib/async/lazyPart';
import type { Section } from '~/shell/nav/sections';

export interface AppMenuProps {
  current?: Section;
  /** The page is inside a section, so navigating from it adds a history entry. */
  inside: boolean;
  /** Renders the actions of the page's thread, given a function that closes the menu. */
  chat?: (close: () => void) => ReactNode;
  chatTitle?: string;
  /** Unmounts the menu without the closing animation. */
  onClosed: () => void;
}

/** The menu that opens with the menu key. The root provides it. */
export const AppMenuContext = createContext<LazyPart<AppMenuProps> | null>(null);
