import { createContext } from 'react';
import type { LazyPart } from '~/lib/async/lazyPart';
import type { Section } from '~/shell/nav/sections';
import type { BuildChatMenu } from './ThisChat';

export interface AppMenuProps {
  current?: Section;
  /** The page is inside a section, so navigating from it adds a history entry. */
  inside: boolean;
  chat?: BuildChatMenu;
  chatTitle?: string;
  /** Unmounts the menu without the closing animation. */
  onClosed: () => void;
}

/** The menu that opens with the menu key. The root provides it. */
export const AppMenuContext = createContext<LazyPart<AppMenuProps> | null>(null);
