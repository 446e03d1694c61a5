import type { ReactNode } from 'react';
import { markParent } from '~/lib/dom/classNames';

const markPage = (dock: HTMLElement | null) => markParent(dock, 'data-docks');

/** What stays at a page's foot: the player, and the page's main key. It is a child of the page itself. */
export const PageDock = ({ children }: { children: ReactNode }) => (
  <div ref={markPage} className="dock">
    {children}
  </div>
);
